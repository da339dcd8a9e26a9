import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import type { AutorDoEvento } from '../../bens/montarEvento'
import { registrarEventoDoAtivo } from '../../bens/registrarEvento'
import { registroDaConfirmacao } from '../../comprovar/confirmacaoNoPapel'
import { confirmacaoDoTermo, type QuemRecebeOBem, termoDoBem } from '../../comprovar/termo'
import { abrirOrdem, concluirOrdem } from '../../consertar/gravarOrdens'
import { voltaQueSeRefaz } from '../../consertar/idaEVolta'
import type { Ativo, ConfigDoPatrimonio, EventoDoAtivo, OrdemDeManutencao } from '../../tipos'
import type { PedidoDeEvento } from './pedidoDeEvento'

export interface OndeSeRegistra {
  ativo: Ativo
  /** O que já lhe aconteceu. */
  eventos: readonly EventoDoAtivo[]
  /** A aberta na assistência, se houver. */
  ordemAberta: OrdemDeManutencao | null
  config: Partial<ConfigDoPatrimonio> | null
  /** O do posto para onde o bem vai; ausente, vale o do bem. */
  clienteDoPosto: string | null | undefined
  /** O que a ficha de quem recebe diz dele. */
  pessoa: Omit<QuemRecebeOBem, 'nome'> | null
  marca: MarcaDoPapel
  autor: AutorDoEvento | null
  avisar: (frase: string, tom?: 'error') => void
}

export const fraseDaFalha = (erro: unknown): string =>
  `Não consegui registrar o evento. ${(erro instanceof Error && erro.message) || ''}`.trim()

/** Grava o que aconteceu, e o que vem com ele: a ordem da assistência e o termo de quem recebeu. Chama-se no clique. */
export async function registrarNaLinhaDoTempo(pedido: PedidoDeEvento, onde: OndeSeRegistra): Promise<void> {
  const temTermo = pedido.tipo === 'entrega' && !!(pedido.assinaturaDataUrl || pedido.assinadoPeloRosto)
  // Antes de qualquer espera: depois dela, o navegador bloquearia a janela.
  const janela = temTermo && !papelNaPropriaTela() ? window.open('', '_blank') : null
  // Depois de gravado o evento, uma falha só se diz: quem tentasse de novo o repetiria.
  let gravado = false
  try {
    const { ordem } = await gravarEvento(pedido, onde)
    gravado = true
    onde.avisar('Registrado na linha do tempo.')
    await ordem
    const problema = temTermo && abrirPapel(termoDaEntrega(pedido, onde), 'o termo', janela)
    if (problema) onde.avisar(problema, 'error')
  } catch (erro) {
    janela?.close()
    if (!gravado) throw erro
    onde.avisar(fraseDaFalha(erro), 'error')
  }
}

/** O que já saiu da assistência não muda de lugar por se escrever, só agora, o que ela cobrou. */
export const jaSaiuDoConserto = (tipo: EventoDoAtivo['tipo'], { estado }: Ativo): boolean =>
  tipo === 'manutencao-retorno' && estado !== 'manutencao'

async function gravarEvento(pedido: PedidoDeEvento, onde: OndeSeRegistra): Promise<{ ordem?: Promise<void> }> {
  const { ordemAberta, config, clienteDoPosto, autor } = onde
  const refeita = pedido.tipo === 'manutencao-retorno' ? voltaQueSeRefaz(onde.eventos) : null
  const jaSaiu = jaSaiuDoConserto(pedido.tipo, onde.ativo)
  const ativo: Ativo = jaSaiu ? { ...onde.ativo, posseTipo: null } : onde.ativo
  const { passoDoRosto, ordemServico, ...dados } = jaSaiu ? { ...pedido, destino: refeita?.destino ?? null } : pedido
  const clienteId = (clienteDoPosto === undefined ? ativo.clienteId : clienteDoPosto) ?? null
  const prova = passoDoRosto && (await registroDaConfirmacao('patrimonio', passoDoRosto))

  // A ordem entra na fila com o evento: sem sinal, os dois esperam juntos.
  let ordem: Promise<void> | undefined
  function gravarOrdem(eventoId: string) {
    if (ordemServico) {
      const { assistencias } = config ?? {}
      ordem = abrirOrdem({ ativo, ida: ordemServico, clienteId, eventoId, assistencias, autor })
    } else if (pedido.tipo === 'manutencao-retorno' && ordemAberta)
      ordem = concluirOrdem(ordemAberta, eventoId, pedido.valorCentavos ?? 0, autor, refeita?.quando)
    // Se o evento for recusado, é dele que se fala.
    ordem?.catch(() => undefined)
  }
  await registrarEventoDoAtivo(ativo, { ...dados, ...prova, clienteId }, autor, gravarOrdem, refeita?.quando)
  return { ordem }
}

function termoDaEntrega(pedido: PedidoDeEvento, { ativo, pessoa, config, marca, autor }: OndeSeRegistra): string {
  const { destino, observacao, assinaturaDataUrl, passoDoRosto } = pedido
  return termoDoBem({
    ativo,
    pessoa: { ...pessoa, nome: destino?.nome ?? '' },
    posto: (ativo.posseTipo === 'posto' && ativo.posseNome) || null,
    condicao: ativo.condicao,
    observacao,
    assinaturaDataUrl,
    entreguePor: autor?.nome,
    texto: config?.termoTexto,
    marca,
    agoraMs: Date.now(),
    confirmacao: confirmacaoDoTermo(passoDoRosto, !!assinaturaDataUrl),
  })
}
