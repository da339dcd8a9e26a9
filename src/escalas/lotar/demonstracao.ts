/*
 * Rebuilds a batch change that the demonstration team has already been through. It takes the
 * team's present jornada as the change, rewinds each member to the eve of it, and lets the
 * ordinary batch planner produce the record. `acervo` must therefore already hold `escalas`.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { jornadaNaData } from '../jornada/jornadaPorData'
import type { Lotacao, Posto } from '../tipos'
import { montarCadastros } from './cadastros'
import { jornadaParaGravar } from './conferirLotacao'
import { montarLoteDeEscala, planoDoLote } from './planoDoLote'

const POSTO_DO_LOTE = 'Salas de Consulta'
const DP = { uid: 'demonstracao', nome: 'Departamento pessoal' }

/** O lote que levou uma equipe à jornada de hoje, pronto para ser desfeito. */
function gerar(hoje: Dia, acervo: Acervo) {
  const equipe = acervo<Lotacao>('escalas').filter(l => l.postoNome === POSTO_DO_LOTE && l.status === 'Ativo')
  // The first member speaks for the team: it needs at least one past jornada, and the others must
  // have changed on the same day. An eve of 2027-02-14 makes the change start on 2027-02-15.
  const vespera = equipe[0]!.jornadasAnteriores!.at(-1)!.ate
  const { tipoJornada, horaEntrada: entrada, horaSaida: saida, intervaloMin } = jornadaParaGravar(equipe[0]!)
  const mudanca = { tipoJornada, horario: { entrada, saida }, intervaloMin, aPartirDe: somarDias(vespera, 1) }
  // Drops the last history entry, since that is the one this change added.
  const escalas = equipe.map(lotacao => ({
    ...jornadaNaData(lotacao, vespera),
    jornadasAnteriores: lotacao.jornadasAnteriores!.slice(0, -1),
  }))
  const cadastros = montarCadastros({ escalas, postos: acervo<Posto>('postos'), pessoas: [], clientes: [] })
  const ids = new Set(equipe.map(({ id }) => id))
  const plano = planoDoLote({ ids, mudanca, cadastros, hoje, mesAnteriorAberto: () => false })
  const motivo = 'O cliente passou a abrir às sete'
  const lote = montarLoteDeEscala(
    plano,
    mudanca,
    { motivo, autor: DP, em: `${mudanca.aPartirDe}T11:00:00.000Z` },
    cadastros.nomeDoPosto,
  )
  return [documento('escalas_lotes', { ...lote, id: 'lote-01' })]
}

export const parte: ParteDaDemonstracao = { depoisDe: ['escalas'], gerar }
