/*
 * Finds who disputes their time sheet for a month and has not agreed since. Answers live in two
 * places, portal publications and signature envelopes, and `doPortal` and `doAssinado` bring both
 * to one shape. The search reads twice: first the disputes, then every answer of the people found,
 * so that a later agreement can outweigh an earlier dispute.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import type { Envelope, RespostaDoSignatario } from '@/assinaturas/tipos'
import { COLECAO_RESPOSTAS_ANTERIORES } from '@/comunicacao/publicados/publicado'
import type { RespostaDoPublicado } from '@/comunicacao/publicados/respostas'
import type { Mes } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import type { EspelhoEntregue } from '../retratoDoMes'

const CONTESTAM_NO_PORTAL = ['ressalva', 'discordo']
const CONTESTAM_AO_ASSINAR: readonly RespostaDoSignatario[] = ['concordo-com-ressalvas', 'nao-concordo']

interface EspelhoRespondido extends EspelhoEntregue {
  funcionarioId: string
  respondeuEm: unknown
  contesta: boolean
}

/**
 * Returns a list so that `flatMap` drops publications still without an answer.
 */
function doPortal({ funcionarioId, referencia, retrato, publicadoEm, ciencia }: RespostaDoPublicado) {
  const contesta = CONTESTAM_NO_PORTAL.includes(ciencia?.resposta ?? '')
  return ciencia
    ? [{ funcionarioId, competencia: referencia, retrato, em: publicadoEm, respondeuEm: ciencia.em, contesta }]
    : []
}

function doAssinado({ origem, signatarios = [], criadoEm: em }: Envelope): EspelhoRespondido[] {
  const ele = signatarios.find(({ papel }) => papel === 'assinar')
  // Refusing to sign counts neither as dispute nor as agreement, so it leaves the person's earlier
  // answer in force.
  if (origem?.tipo !== 'espelho-ponto' || !ele?.resposta || ele.resposta === 'recusou') return []
  return [{ ...origem, em, respondeuEm: ele.respondeuEm, contesta: CONTESTAM_AO_ASSINAR.includes(ele.resposta) }]
}

/**
 * De quem contestou o espelho do mês, no portal ou ao assinar, e não concordou depois. Publicá-lo outra vez, ou cancelá-lo, não responde
 * a ninguém. Dos milhares que concordaram não se lê nada.
 */
export async function lerEspelhosContestados(
  banco: Banco,
  ambiente: string,
  competencia: Mes,
): Promise<EspelhoRespondido[]> {
  async function ler(noPortal: Filtro[], aoAssinar: Filtro): Promise<EspelhoRespondido[]> {
    const buscar = <T>(colecao: string, filtros: Filtro[]) =>
      banco.buscar<T>(`orgs/${ambiente}/${colecao}`, { filtros })
    const [envelopes, ...publicados] = await Promise.all([
      buscar<Envelope>('assinaturas', [['origem.competencia', '==', competencia], aoAssinar]),
      buscar<RespostaDoPublicado>('respostas_dos_publicados', noPortal),
      buscar<RespostaDoPublicado>(COLECAO_RESPOSTAS_ANTERIORES, noPortal),
    ])
    // The second read filters the portal by person alone, so other months and document types come
    // along and are removed here.
    const espelhos = publicados.flat().filter(um => um.tipo === 'espelho' && um.referencia === competencia)
    return [...envelopes.flatMap(doAssinado), ...espelhos.flatMap(doPortal)]
  }
  const contestados = await ler(
    [
      ['referencia', '==', competencia],
      ['tipo', '==', 'espelho'],
      ['ciencia.resposta', 'in', CONTESTAM_NO_PORTAL],
    ],
    ['respostas', 'array-contains-any', CONTESTAM_AO_ASSINAR],
  )
  // Stops before the second read, which would otherwise ask for an empty list of people.
  if (!contestados.length) return []
  const deQuem = [...new Set(contestados.map(({ funcionarioId }) => funcionarioId))]
  const delas = await ler([['funcionarioId', 'in', deQuem]], ['origem.funcionarioId', 'in', deQuem])
  // Oldest first, with answers of unreadable time at the front, because the map below keeps the
  // last entry per person.
  delas.sort((a, b) => (paraMs(a.respondeuEm) ?? 0) - (paraMs(b.respondeuEm) ?? 0))
  // Someone who disagreed on the 2nd and agreed on the 5th is left with the agreement and drops
  // out; in the reverse order they stay.
  return [...new Map(delas.map(um => [um.funcionarioId, um])).values()].filter(({ contesta }) => contesta)
}
