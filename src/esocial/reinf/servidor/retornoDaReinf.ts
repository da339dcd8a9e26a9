/*
 * Turns the XML answer to a batch into typed data: the status of the batch plus a map with the
 * outcome of each event that could be understood. An accepted event also brings its receipt and,
 * when present, the totals. What cannot be read is kept visible, as an exception for the batch, an
 * absence from the map for an event, or a count for an amount.
 */
import { lerXml, type NoDoXml, primeiroNo, somaDosNos, textoDoNo, todosOsNos } from '@/data/servidor/governo/lerXml'
import { limparDocumento } from '@/data/texto/documento'
import type { EventoReinf, PrestadoNaReceita, TotalizadorReinf } from '../tipos'

type Ocorrencias = NonNullable<EventoReinf['ocorrencias']>

export type RetornoDoEventoReinf = { descricao: string; ocorrencias: Ocorrencias } & (
  | { desfecho: 'aceito'; recibo: string; totalizador?: TotalizadorReinf }
  | { desfecho: 'recusado' | 'esperando' }
)

export interface RetornoDoLoteDaReinf {
  codigo: string
  descricao: string
  protocolo: string
  ocorrencias: Ocorrencias
  /** Pelo Id; o evento cujo retorno não se entendeu fica de fora. */
  eventos: Map<string, RetornoDoEventoReinf>
}

const ocorrenciasDe = (no: NoDoXml | undefined, grupo: string, codigo: string, descricao: string): Ocorrencias =>
  todosOsNos(no, grupo).map(uma => ({ codigo: textoDoNo(uma, codigo), descricao: textoDoNo(uma, descricao) }))

function lerTotalizador(evento: NoDoXml): TotalizadorReinf | undefined {
  const doFechamento = !!primeiroNo(evento, 'infoTotalContrib')
  if (!doFechamento && !primeiroNo(evento, 'infoTotal')) return undefined
  let ilegiveis = 0
  // A required amount whose tag is missing becomes NaN, fails the integer test and is counted in
  // `ilegiveis`, so its zero can be told from a real one. An optional amount skips the presence
  // test.
  const valor = (no: NoDoXml, nome: string, opcional = false) => {
    const centavos = opcional || primeiroNo(no, nome) ? somaDosNos([no], nome) : Number.NaN
    if (Number.isSafeInteger(centavos)) return centavos
    ilegiveis++
    return 0
  }
  const prestados = todosOsNos(evento, 'RPrest').map(
    (no): PrestadoNaReceita => ({
      tomadorCnpj: limparDocumento(textoDoNo(no, 'nrInscTomador')),
      baseCentavos: valor(no, 'vlrTotalBaseRet'),
      retPrincCentavos: valor(no, 'vlrTotalRetPrinc'),
      retAdicCentavos: valor(no, 'vlrTotalRetAdic', true),
    }),
  )
  return doFechamento
    ? { tipo: 'R-9011', prestados, ilegiveis, indExistInfo: textoDoNo(evento, 'indExistInfo') }
    : { tipo: 'R-9001', prestados, ilegiveis }
}

function lerEvento(evento: NoDoXml): RetornoDoEventoReinf | null {
  const codigo = textoDoNo(evento, 'cdRetorno')
  const recibo = textoDoNo(evento, 'nrRecArqBase')
  const descricao = textoDoNo(evento, 'descRetorno')
  const ocorrencias = ocorrenciasDe(evento, 'regOcorrs', 'codResp', 'dscResp')
  const aceito = { desfecho: 'aceito', descricao, recibo, totalizador: lerTotalizador(evento) } as const
  // Code 0 without a receipt is not acceptance: it falls through to null.
  if (recibo && codigo === '0') return { ...aceito, ocorrencias }
  // Num reenvio, o erro de duplicidade é só o jeito de a Receita devolver o recibo.
  if (recibo && ['true', '1'].includes(evento.getAttribute('evtDupl') ?? '')) return { ...aceito, ocorrencias: [] }
  if (codigo === '1') return { desfecho: 'recusado', descricao, ocorrencias }
  // Null for an unknown code, so that the event is left out rather than given a guessed outcome.
  return codigo === '2' ? { desfecho: 'esperando', descricao, ocorrencias } : null
}

/** Lança com o que não é uma resposta da Receita. */
export function lerRetornoDaReinf(texto: string): RetornoDoLoteDaReinf {
  const raiz = lerXml(texto)
  const status = primeiroNo(raiz, 'status')
  const codigo = textoDoNo(status, 'cdResposta')
  // Without this, a page or another XML would look like a batch with no events.
  if (!codigo) throw new Error('A resposta da Receita veio sem o resultado.')
  return {
    codigo,
    descricao: textoDoNo(status, 'descResposta'),
    protocolo: textoDoNo(raiz, 'protocoloEnvio'),
    ocorrencias: ocorrenciasDe(status, 'ocorrencia', 'codigo', 'descricao'),
    eventos: new Map(
      todosOsNos(raiz, 'evento').flatMap(evento => {
        const retorno = lerEvento(evento)
        // Falls back to idEv when the attribute is missing or empty.
        return retorno ? [[evento.getAttribute('Id') || textoDoNo(evento, 'idEv'), retorno] as const] : []
      }),
    ),
  }
}
