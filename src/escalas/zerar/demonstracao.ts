/*
 * Builds demonstration data for zeroed schedules: ongoing periods for people on leave and two
 * finished ones for long-standing staff. Each period is written twice, inside the person's
 * assignment and as a separate copy with its trail, and both must agree.
 */
import type { Ocorrencia } from '@/afastamentos/tipos'
import { primeirosDaLista } from '@/cadastro/demonstracao/primeiros'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { porPessoa } from '../batidas/registrosDoPonto'
import { lotacaoAtivaPorPessoa } from '../jornada/lotacao'
import type { Lotacao, PassoDaEscalaZerada, PeriodoZerado } from '../tipos'
import { idDoPeriodo } from './planoDeZerar'
import { copiaDoPeriodo } from './trilha'

const LOTE = 'exemplo'
const POR = 'Departamento pessoal'

type Caso = Pick<PeriodoZerado, 'inicio' | 'fim' | 'motivo'>

/** A doença começa por um atestado, que é da empresa; a licença-maternidade, não. */
function emCurso(atestados: readonly Ocorrencia[] | undefined, hoje: Dia): Caso {
  // ISO dates sort chronologically as text, so the last is the latest. The map creates a new
  // array, which leaves the source list unsorted.
  const ultimo = atestados
    ?.map(({ data }) => data)
    .sort()
    .at(-1)
  // A certificate dated 2026-03-10 gives a leave starting on the 11th with no end. The maternity
  // case runs from 45 days ago to 74 ahead, 120 days counting today.
  return ultimo
    ? { inicio: somarDias(ultimo, 1), fim: null, motivo: 'inss-doenca' }
    : { inicio: somarDias(hoje, -45), fim: somarDias(hoje, 74), motivo: 'maternidade' }
}

/** Quem já voltou, antes dos meses que a folha tem fechados. */
const passados = (hoje: Dia): Caso[] => [
  { inicio: somarDias(hoje, -205), fim: somarDias(hoje, -171), motivo: 'inss-acidente' },
  { inicio: somarDias(hoje, -190), fim: somarDias(hoje, -161), motivo: 'licenca-nao-remunerada' },
]
/**
 * Longer than the oldest past period, which starts 205 days ago, so nobody is on leave before
 * being hired.
 */
const DIAS_DE_CASA = 400

function gerar(hoje: Dia, acervo: Acervo) {
  const lotacaoDe = lotacaoAtivaPorPessoa(acervo<Lotacao>('escalas'))
  const ausenciasDe = porPessoa(acervo<Ocorrencia>('ocorrencias'))
  const pessoas = acervo<Funcionario>('funcionarios')
  const primeiros = primeirosDaLista(pessoas, hoje)
  const noPosto = pessoas.filter(p => lotacaoDe.has(p.id))
  // A missing admission date defaults to today, which fails the length-of-service test and leaves
  // the person out.
  const veteranos = noPosto.filter(
    ({ id, status, admissao = hoje, desligamentoEm }) =>
      status === 'Ativo' && !desligamentoEm && !primeiros.has(id) && admissao < somarDias(hoje, -DIAS_DE_CASA),
  )
  // Past cases take veterans from the end of the list, the last and then the one before, so at
  // least two must exist.
  const casos = [
    ...noPosto
      .filter(({ status }) => status === 'Afastado')
      .map(pessoa => ({ pessoa, ...emCurso(ausenciasDe.get(pessoa.id), hoje) })),
    ...passados(hoje).map((caso, i) => ({ pessoa: veteranos.at(-1 - i)!, ...caso })),
  ]
  return casos.flatMap(({ pessoa: { id: funcionarioId, nome }, ...caso }) => {
    const em = `${caso.inicio}T13:00:00.000Z`
    const id = idDoPeriodo(LOTE, funcionarioId)
    const periodo = { ...caso, id, loteId: LOTE, salario: null, observacao: null, porNome: POR, em }
    const trilha: PassoDaEscalaZerada[] = [{ acao: 'zerar', porNome: POR, em }]
    return [
      documento('escalas', { id: lotacaoDe.get(funcionarioId)!.id, escalaZerada: [periodo] }),
      documento('escalas_zeradas', copiaDoPeriodo(periodo, { funcionarioId, nome }, trilha)),
    ]
  })
}

/**
 * The assignments must be generated first, since `gerar` reads them to find who has a post.
 */
export const parte: ParteDaDemonstracao = { depoisDe: ['escalas'], gerar }
