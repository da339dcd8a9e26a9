/*
 * Builds the presentation from the proposal as it stands and shows it in a new window, or on the
 * same screen where that applies. The window is opened before any waiting and handed over once the
 * page is ready. Warnings and failures go to the caller's `notify`, not to a thrown error.
 */
import { papelNaPropriaTela } from '@/data/papel/abrir'
import type { Notificar } from '@/data/ui/avisos/toasts'
import { motivoDoErro } from '@/sessao/erros/frases'
import { abrirApresentacao } from '../apresentacao/abrirApresentacao'
import { gerarHtmlDaApresentacao } from '../apresentacao/gerarApresentacao'
import { composicaoDoDocumento } from '../propostas/dadosDoDocumento'
import type { PropostaMontada } from '../propostas/tela/useFontesDaProposta'

/** A janela se abre já no clique: depois de esperar pelas imagens, o navegador a bloquearia. */
function abrirJanela(): Window | null {
  // Null in two cases: no window was wanted, or the browser refused one. The placeholder text is
  // written only when there is a window.
  const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
  if (janela) janela.document.body.textContent = 'Montando a apresentação…'
  return janela
}

/** Mostra a apresentação da proposta como ela está agora. */
export async function apresentarProposta(montada: PropostaMontada, notify: Notificar): Promise<void> {
  const { dados, preco, marca, apresentacao } = montada
  const janela = abrirJanela()
  try {
    const { pagina, aviso } = await gerarHtmlDaApresentacao({
      deck: apresentacao.deck,
      ...composicaoDoDocumento(dados, preco.resultado, marca),
      marca: { cor: marca.cor ?? null, logoDataUrl: marca.logoDataUrl },
      titulo: `Apresentação ${dados.numero} — ${dados.clienteNome}`,
    })
    // Two possible warnings become one notification, and none is sent when both are empty.
    const avisos = [apresentacao.aviso, aviso].filter(Boolean).join(' ')
    if (avisos) notify(avisos)
    const problema = abrirApresentacao(pagina, janela)
    if (problema) notify(problema, 'error')
  } catch (erro) {
    // Otherwise the window would stay open on "Montando a apresentação…".
    janela?.close()
    notify(`Não consegui montar a apresentação: ${motivoDoErro(erro)}.`, 'error')
  }
}
