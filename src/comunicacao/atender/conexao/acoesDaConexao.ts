/*
 * Holds the actions behind the connection screen: confirming a disconnection, creating missing
 * templates and applying visibility to old conversations. Each one turns its outcome into a
 * sentence for the person, leaving the caller to display it. Confirming does not disconnect
 * anything by itself.
 */
import { soDigitos } from '@/data/texto/basico'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { carimbarVisibilidade, modelosDoWhatsApp } from '../chamadas'

const NINGUEM_E_ATENDIDO =
  'As conversas já recebidas continuam guardadas, mas ninguém é atendido até alguém conectar de novo.'
const BOTOES = { confirmar: 'Desconectar o WhatsApp', cancelar: 'Manter conectado' }

/** Nulo quando a pessoa desistiu; senão, o que responder a ela, vazio quando pode seguir. */
export async function confirmarDesconexao(numeroExibicao: string, empresa?: string): Promise<string | null> {
  // Keeps at most four digits: a number ending in `5555-1234` gives `1234`, and one with just
  // three digits gives those three, which is why the mask in the prompt follows `final.length`.
  const final = soDigitos(numeroExibicao).slice(-4)
  // With no digits to copy, typing cannot confirm anything, so a plain yes or no question takes
  // its place.
  if (!final) {
    const pode = await pedirConfirmacao({
      titulo: 'Desconectar o WhatsApp deste ambiente?',
      tom: 'perigo',
      mensagem: `O número para de receber e de enviar. ${NINGUEM_E_ATENDIDO}`,
      ...BOTOES,
    })
    return pode ? '' : null
  }
  const digitado = await pedirTexto({
    titulo: empresa ? `Desconectar o WhatsApp de ${empresa}?` : 'Desconectar o WhatsApp?',
    tom: 'perigo',
    mensagem: `Este número para de receber e de enviar. ${NINGUEM_E_ATENDIDO}`,
    detalhes: [{ rotulo: 'Número', valor: numeroExibicao || '—' }],
    aviso:
      'O canal da empresa inteira para em silêncio: a tela de atendimento continua abrindo, mas nada chega nem sai.',
    rotulo: `Para confirmar, digite os 4 últimos dígitos do número (${'•'.repeat(final.length)})`,
    placeholder: '0000',
    umaLinha: true,
    ...BOTOES,
  })
  // Must stay a strict comparison with null: an empty answer is a failed confirmation and should
  // get the mismatch sentence, not count as giving up.
  if (digitado === null) return null
  // Separators are ignored, so `12-34` matches `1234`.
  return soDigitos(digitado) === final ? '' : 'Números não conferem — nada foi desconectado.'
}

/**
 * One refusal is enough to set `falhou`, and the sentence then names the refused templates with
 * their reasons, without mentioning those that were created.
 */
export async function criarModelosFaltantes(orgId: string): Promise<{ frase: string; falhou: boolean }> {
  const { criados, erros } = await modelosDoWhatsApp({ orgId, acao: 'criarFaltantes' })
  if (erros.length) {
    const quais = erros.map(({ nome, motivo }) => `${nome} (${motivo})`).join('; ')
    return { frase: `A Meta recusou ${erros.length} modelo(s): ${quais}`, falhou: true }
  }
  const frase = criados.length
    ? `${criados.length} modelo(s) enviado(s) para a análise da Meta.`
    : 'Todos os modelos já existem na conta.'
  return { frase, falhou: false }
}

/**
 * Upper bound on calls per run, so a cursor that never comes back empty cannot loop forever.
 */
const MAXIMO_DE_VEZES = 50

/**
 * Walks the conversations in batches, one call at a time, because each call needs the cursor
 * returned by the previous one. Batches of 200, 200 and 35 add up to 435 in the final sentence.
 * The cursor lives just for this run, so another run starts from the beginning.
 */
export async function aplicarVisibilidade(orgId: string): Promise<string> {
  let cursor = ''
  let total = 0
  for (let vez = 0; vez < MAXIMO_DE_VEZES; vez++) {
    const feito = await carimbarVisibilidade({ orgId, cursor })
    total += feito.carimbadas
    cursor = feito.cursor
    if (!cursor) break
  }
  return `Visibilidade aplicada em ${total} conversa(s).`
}
