/*
 * Plays the tax authority's part by computing its answers from the batch text alone, with no
 * network or storage. The batch is parsed once, each event in it becomes one return document, and
 * the same data yields both the reception answer and the later query answer. Numbers come from
 * hashes of the input, so repeating an event repeats its receipt while the month stays the same. A
 * closing event brings no amounts of its own: its totals are built from the accepted events the
 * caller hands in.
 */
import { createHash } from 'node:crypto'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { lerXml, type NoDoXml, primeiroNo, somaDosNos, textoDoNo, todosOsNos } from '@/data/servidor/governo/lerXml'
import { elementoXml as el, type FilhosXml, textoDoXml } from '../../montagem/xml'
import type { EventoReinf, PrestadoNaReceita } from '../tipos'
import { documentoDaReinf, ESQUEMAS_DA_REINF, inscricaoDe, valorComVirgula } from './xmlDaReinf'

/**
 * Keyed by the element found inside the event. An event with none of these three gets an empty
 * type and still receives an answer.
 */
const TIPOS = { evtInfoContri: 'R-1000', evtServPrest: 'R-2020', evtFechaEvPer: 'R-2099' }

/**
 * Twelve hex digits are 48 bits, below the 53 a number holds exactly, so the decimal text loses
 * nothing.
 */
const numeroDe = (texto: string) =>
  String(Number.parseInt(createHash('sha256').update(texto).digest('hex').slice(0, 12), 16))

const rPrest = ({ tomadorCnpj, baseCentavos, retPrincCentavos }: PrestadoNaReceita) =>
  el('RPrest', [
    el('tpInscTomador', 1),
    el('nrInscTomador', tomadorCnpj),
    valorComVirgula('vlrTotalBaseRet', baseCentavos),
    valorComVirgula('vlrTotalRetPrinc', retPrincCentavos),
  ])

/** Soma as notas, em vez de repetir os totais que o evento traz. */
function totalDoTomador(evento: NoDoXml) {
  // The zero only completes the type: rPrest does not write retAdicCentavos.
  const prestado = rPrest({
    tomadorCnpj: textoDoNo(evento, 'nrInscTomador'),
    baseCentavos: somaDosNos([evento], 'vlrBaseRet'),
    retPrincCentavos: somaDosNos([evento], 'vlrRetencao'),
    retAdicCentavos: 0,
  })
  return el('infoTotal', [
    el('ideEstab', [el('tpInsc', 1), el('nrInsc', textoDoNo(evento, 'nrInscEstabPrest')), prestado]),
  ])
}

function retornoDoEvento(evento: NoDoXml, protocolo: string, aceitos: readonly EventoReinf[], agora: string): string {
  const id = evento.getAttribute('Id') ?? ''
  const [, tipo = ''] = Object.entries(TIPOS).find(([raiz]) => primeiroNo(evento, raiz)) ?? []
  const perApur = textoDoNo(evento, 'perApur')
  // For an R-2020 of 2024-03 the middle reads 00-2020-2403. An R-1000 has no perApur, so the year
  // and month come from `agora`.
  const recibo = `${numeroDe(id).slice(0, 7)}-00-${tipo.slice(2)}-${(perApur || agora).slice(2, 7).replace('-', '')}-${numeroDe(id)}`
  const doRecibo = el('nrRecArqBase', recibo)
  const doProtocolo = el('nrProtEntr', protocolo)
  const abertura = (...numeros: FilhosXml) => [
    perApur ? el('ideEvento', [el('perApur', perApur)]) : null,
    inscricaoDe('ideContri', textoDoNo(evento, 'nrInsc')),
    el('ideRecRetorno', [el('ideStatus', [el('cdRetorno', 0), el('descRetorno', 'SUCESSO')])]),
    el('infoRecEv', [
      ...numeros,
      el('dhRecepcao', agora),
      el('dhProcess', agora),
      el('tpEv', tipo),
      el('idEv', id),
      el('hash', numeroDe(id)),
    ]),
  ]
  // The Id goes on both the wrapper and the inner root; lerRetornoDaReinf matches by the
  // wrapper's.
  const totalizador = (raiz: string, filhos: FilhosXml) =>
    `<evento Id="${id}"><retornoEvento>${documentoDaReinf(raiz, el(raiz, filhos, { id }))}</retornoEvento></evento>`
  // The two total layouts take receipt and protocol in opposite orders, which is why abertura
  // receives them as arguments.
  if (tipo !== 'R-2099')
    return totalizador('evtTotal', [
      ...abertura(doRecibo, doProtocolo),
      tipo === 'R-2020' ? totalDoTomador(evento) : null,
    ])
  // Events of another month, or still without a totalizer, yield an empty list and add nothing.
  const doMes = aceitos.flatMap(um => (um.perApur === perApur && um.totalizador?.prestados) || [])
  // Um cliente pode ter notas de mais de um estabelecimento.
  const prestados = [...agruparPor(doMes, ({ tomadorCnpj }) => tomadorCnpj)].map(([tomadorCnpj, dele]) => ({
    tomadorCnpj,
    baseCentavos: somaDe(dele, um => um.baseCentavos),
    retPrincCentavos: somaDe(dele, um => um.retPrincCentavos),
    retAdicCentavos: 0,
  }))
  return totalizador('evtTotalContrib', [
    ...abertura(doProtocolo, doRecibo),
    el('infoTotalContrib', [
      el('indExistInfo', prestados.length ? 2 : 3),
      el('identEscritDCTF', numeroDe(id).padStart(8, '0')),
      ...prestados.map(rPrest),
    ]),
  ])
}

/**
 * O que a Receita diria de um lote, ao recebê-lo e ao ser consultada. O fechamento soma os retornos dos R-2020
 * `aceitos`; o mesmo Id dá sempre o mesmo recibo.
 */
export function processarLoteDaReinf(lote: string, aceitos: readonly EventoReinf[], agora: string) {
  const raiz = lerXml(lote)
  // With `agora` in April 2024 this starts 2.202404. and ends with the hash of the whole batch.
  const protocolo = `2.${agora.slice(0, 7).replace('-', '')}.${numeroDe(lote)}`
  const resposta = (codigo: number, descricao: string, retornos = '') => {
    const grupos = [
      inscricaoDe('ideContribuinte', textoDoNo(raiz, 'nrInsc')),
      el('status', [el('cdResposta', codigo), el('descResposta', descricao)]),
      el('dadosRecepcaoLote', [
        el('dhRecepcao', agora),
        el('versaoAplicativoRecepcao', 'ensaio'),
        el('protocoloEnvio', protocolo),
      ]),
    ]
    // The returns are already serialized XML, so they are joined as text after the groups.
    return `<Reinf xmlns="${ESQUEMAS_DA_REINF}/retornoLoteEventosAssincrono/v1_00_00"><retornoLoteEventosAssincrono>${grupos.map(textoDoXml).join('')}${retornos}</retornoLoteEventosAssincrono></Reinf>`
  }
  const retornos = todosOsNos(raiz, 'evento').map(evento => retornoDoEvento(evento, protocolo, aceitos, agora))
  return {
    protocolo,
    recepcao: resposta(1, 'O lote está aguardando processamento.'),
    consulta: resposta(2, 'O lote foi processado.', `<retornoEventos>${retornos.join('')}</retornoEventos>`),
  }
}
