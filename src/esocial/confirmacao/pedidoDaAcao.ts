/*
 * Turns an action name and the chosen events into the words of the confirmation window and the
 * requests it will send. The requests stay behind a function because the motive is typed only
 * after the window opens. Beside that, it sums up where the events go and words the failures for
 * another try. Nothing here calls the server or keeps state: the same events give the same
 * requests in the same order, and useAcoesDoEsocial relies on that to retry by position.
 */
import { textosDoAmbiente } from '@/cadastro/esocial/ambiente'
import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import { APROVADOS_POR_PEDIDO, seRefazDoCadastro } from '@/cadastro/esocial/situacoes'
import { pluralizar } from '@/data/texto/basico'
import type { EventoEsocial } from '../tipos'
import { rotuloDoEvento } from '../vocabulario'

type Eventos = readonly EventoEsocial[]

/**
 * Which id is filled depends on the action: approvals carry `eventoIds`, the query to the
 * government carries `loteId`, and the others carry one `eventoId` per request.
 */
export interface PedidoDaFila {
  acao: string
  eventoId?: string
  eventoIds?: string[]
  loteId?: string
  motivo?: string
}

export interface DescricaoDaAcao {
  titulo: string
  botao: string
  texto: string
  pedeMotivo: boolean
  perigosa: boolean
  /**
   * Called again at each confirmation, so a motive changed between two tries reaches the new
   * requests.
   */
  pedido: (motivo: string) => PedidoDaFila[]
}

const nomeDe = ({ codigo, rotulo }: EventoEsocial) => `${rotuloDoEvento(codigo)} de ${rotulo || '—'}`
const quais = (eventos: Eventos) => (eventos.length === 1 ? nomeDe(eventos[0]!) : `${eventos.length} eventos`)
const comRecibo = (evento: EventoEsocial) => `${nomeDe(evento)} (recibo ${evento.recibo || '—'})`

const CITADOS = 10

/**
 * Names at most ten events so the text stays readable: with 12, ten are listed and the sentence
 * ends in "e mais 2".
 */
function comRecibos(eventos: Eventos): string {
  const lista = eventos.slice(0, CITADOS).map(comRecibo).join('; ')
  return eventos.length > CITADOS ? `${lista} e mais ${eventos.length - CITADOS}` : lista
}

function textoDoReenvio(eventos: Eventos): string {
  const um = eventos.length === 1
  // Three outcomes hang on this count: all are rebuilt from today's records, none is, or a mix.
  // The mix needs its own text because correcting a record only helps the rebuilt ones.
  const refeitos = eventos.filter(seRefazDoCadastro).length
  if (refeitos === eventos.length)
    return `${quais(eventos)} ${um ? 'é montado' : 'são montados'} de novo com o cadastro de AGORA e ${um ? 'volta' : 'voltam'} para a fila. Corrija primeiro o que a mensagem do governo pediu — senão ${um ? 'ele volta rejeitado' : 'eles voltam rejeitados'}.`
  if (!refeitos)
    return `${quais(eventos)} ${um ? 'volta' : 'voltam'} para a fila com o MESMO conteúdo de quando ${um ? 'foi gerado' : 'foram gerados'}. Serve quando a recusa foi de ordem (outro evento ainda não tinha sido aceito) ou passageira. Se o erro foi de cadastro, corrija e gere de novo — a remuneração e o pagamento do mês, por "Gerar o mês" no Fechamento da Folha.`
  return `Os cadastros da empresa (S-1000, S-1005, rubricas e lotações), as admissões, as alterações, os afastamentos e os desligamentos são montados de novo com o cadastro de AGORA; os outros ${eventos.length - refeitos} voltam com o MESMO conteúdo de quando foram gerados. Corrija primeiro o que a mensagem do governo pediu.`
}

function textoDaRetificacao(eventos: Eventos): string {
  const deQuem =
    eventos.length === 1
      ? `de ${quais(eventos)}, montada com o que está no sistema hoje e com o recibo do aceito (${eventos[0]!.recibo || '—'})`
      : `de cada um dos ${eventos.length} eventos, montada com o que está no sistema hoje e com o recibo do SEU aceito: ${comRecibos(eventos)}`
  return `Nasce uma versão nova ${deQuem}. Ela fica como rascunho para você conferir e aprovar; a atual continua valendo até a nova ser aceita.`
}

function textoDaExclusao(eventos: Eventos): string {
  const oQue =
    eventos.length === 1 ? comRecibos(eventos) : `cada um destes ${eventos.length} eventos: ${comRecibos(eventos)}`
  // One event of group 3 in the selection is enough to add the warning; a code the catalogue does
  // not know adds nothing.
  const doMes = eventos.some(({ codigo }) => doCatalogo(codigo)?.grupo === 3)
    ? ' Remuneração e pagamento do mês: com o mês fechado no governo, é preciso reabrir (S-1298) antes.'
    : ''
  return `Vai ao governo um S-3000 pedindo para apagar ${oQue}. Use só quando o fato NÃO aconteceu (admissão que não houve, afastamento lançado por engano). Para corrigir um dado, use a retificação.${doMes}`
}

/**
 * Slices by position, so each event lands in exactly one request: with groups of 500, 1201 events
 * give 0–499, 500–999 and 1000–1200.
 */
const aprovacoes = (eventos: Eventos): PedidoDaFila[] =>
  Array.from({ length: Math.ceil(eventos.length / APROVADOS_POR_PEDIDO) }, (_, grupo) => ({
    acao: 'aprovar',
    eventoIds: eventos.slice(grupo * APROVADOS_POR_PEDIDO, (grupo + 1) * APROVADOS_POR_PEDIDO).map(({ id }) => id),
  }))

export function pedidoDaAcao(acao: string, eventos: Eventos): DescricaoDaAcao {
  const um = eventos.length === 1
  const simples = (titulo: string, botao: string, texto: string, pedido: DescricaoDaAcao['pedido']) => ({
    titulo,
    botao,
    texto,
    pedido,
    pedeMotivo: false,
    perigosa: false,
  })
  // Takes the action to send as an argument because it may differ from the one on screen:
  // `tentarAgora` is sent as `reenviar`.
  const umPorEvento = (pedida: string) => () => eventos.map(({ id }) => ({ acao: pedida, eventoId: id }))
  // Overrides the two flags after the spread, so an action that asks for a motive is also marked
  // as dangerous.
  const comMotivo = (titulo: string, botao: string, texto: string) => ({
    ...simples(titulo, botao, texto, motivo => eventos.map(({ id }) => ({ acao, eventoId: id, motivo }))),
    pedeMotivo: true,
    perigosa: true,
  })
  switch (acao) {
    case 'aprovar': {
      const texto = um
        ? 'vai para a fila e sai no próximo lote ao eSocial. Depois de enviado, o evento não muda'
        : 'vão para a fila e saem no próximo lote ao eSocial. Depois de enviados, os eventos não mudam'
      const botao = um ? 'Aprovar e enviar' : `Aprovar os ${eventos.length}`
      return simples('Aprovar e enviar', botao, `${quais(eventos)} ${texto}: corrigir é retificar ou excluir.`, () =>
        aprovacoes(eventos),
      )
    }
    case 'descartar': {
      const texto = `${quais(eventos)} ${um ? 'deixa' : 'deixam'} de ir ao governo. Nada foi aceito ainda, então não há o que excluir no eSocial. ${um ? 'Fica' : 'Ficam'} no histórico como ${um ? 'descartado' : 'descartados'}.`
      return comMotivo('Descartar', 'Descartar', texto)
    }
    case 'reenviar':
      return simples('Reenviar', 'Reenviar', textoDoReenvio(eventos), umPorEvento('reenviar'))
    case 'tentarAgora': {
      const texto = `O sistema tentaria sozinho mais tarde. ${quais(eventos)} ${um ? 'volta' : 'voltam'} para a fila agora.`
      return simples('Tentar agora', 'Tentar agora', texto, umPorEvento('reenviar'))
    }
    case 'retificar':
      return simples('Gerar retificação', 'Gerar a retificação', textoDaRetificacao(eventos), umPorEvento('retificar'))
    case 'excluir':
      return comMotivo('Excluir no eSocial (S-3000)', 'Gerar a exclusão', textoDaExclusao(eventos))
    case 'consultar': {
      const texto = 'O sistema já pergunta sozinho de tempos em tempos. Isto só antecipa a pergunta deste lote.'
      // A single request whatever the number of events, using the lote of the first one; the
      // caller is expected to pass events of the same lote.
      return simples('Perguntar ao governo agora', 'Perguntar agora', texto, () => [
        { acao: 'consultarAgora', loteId: eventos[0]?.loteId ?? '' },
      ])
    }
    // An unknown action still opens a window, but with no requests, so confirming it sends
    // nothing.
    default:
      return simples('Ação', 'Confirmar', '', () => [])
  }
}

/**
 * A Map keeps the order of first appearance, so the lines follow the order of the events.
 */
function contar(textos: readonly string[]): [texto: string, vezes: number][] {
  const vezes = new Map<string, number>()
  for (const texto of textos) vezes.set(texto, (vezes.get(texto) ?? 0) + 1)
  return [...vezes]
}

export function destinosDosEventos(eventos: Eventos, nomeDaEmpresa: (id: string) => string) {
  const destinos = eventos.map(
    ({ empresaId = '', ambiente }) =>
      `${nomeDaEmpresa(empresaId)} — ${(ambiente && textosDoAmbiente[ambiente]?.texto) ?? ambiente}`,
  )
  // Kept apart from the lines because one production event among many is enough to turn `producao`
  // on, and the warning must name only the companies with events there.
  const naProducao = eventos.filter(({ ambiente }) => ambiente === 'producao')
  return {
    linhas: contar(destinos).map(([destino, quantos]) => `${destino}: ${pluralizar(quantos, 'evento', 'eventos')}`),
    producao: naProducao.length > 0,
    empresasNaProducao: [...new Set(naProducao.map(({ empresaId = '' }) => nomeDaEmpresa(empresaId)))],
  }
}

const MOTIVOS_A_VISTA = 8

/**
 * `total` counts the requests of this try, not events: approving 1201 events counts as 3. With 3
 * requests and two equal failures it says "1 de 3 feito. 2 não foram" and lists one reason with
 * (×2).
 */
export function fraseDasFalhas(falhas: readonly string[], total: number): string {
  // Most frequent first, so the cut at eight drops the rarest reasons; ties keep their order of
  // appearance because the sort is stable.
  const motivos = contar(falhas).sort(([, a], [, b]) => b - a)
  const linhas = motivos
    .slice(0, MOTIVOS_A_VISTA)
    .map(([texto, vezes]) => `• ${texto}${vezes > 1 ? ` (×${vezes})` : ''}`)
  if (motivos.length > MOTIVOS_A_VISTA)
    linhas.push(`…e mais ${motivos.length - MOTIVOS_A_VISTA} motivo(s) diferente(s).`)
  const feitos = total - falhas.length
  const [faltam, quem] = falhas.length === 1 ? ['Um não foi', 'ele'] : [`${falhas.length} não foram`, 'eles']
  return [
    `${feitos} de ${total} feito${feitos === 1 ? '' : 's'}. ${faltam} — confirmar de novo tenta SÓ ${quem}:`,
    ...linhas,
  ].join('\n')
}
