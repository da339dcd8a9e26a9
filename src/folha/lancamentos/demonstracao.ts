/*
 * Generates the payroll entries of the demonstration data. The fixed examples are spread over
 * long-standing active employees of one company, and the night hours of earlier months are derived
 * from the work schedule. Both go through lancar, which builds them with montarLancamento, the
 * same function that validates an entry, and both are dated relative to the day received as hoje.
 * Some examples are then cancelled or ended, to show those states as well.
 */
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import type { Funcionario } from '@/cadastro/tipos'
import { ehEmpregado } from '@/cadastro/vinculo'
import { type Dia, type Mes, mesAnterior, mesesEntre, somarMeses } from '@/data/calendario/dias'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { Lotacao } from '@/escalas/tipos'
import { noitesDaEscala } from './demonstracao/noitesDaEscala'
import { cancelarLancamento, encerrarLancamento, montarLancamento } from './montarLancamento'
import type { PedidoDeLancamento } from './tipos'

/**
 * competencia and funcionarioId are absent because they are only known at generation time: the
 * month comes from haMeses and the person from the position in the list.
 */
type Exemplo = Omit<PedidoDeLancamento, 'competencia' | 'funcionarioId'> & {
  /** Zero é o mês de hoje. */
  haMeses: number
  /** O motivo do cancelamento; num que repete, o de ter parado no mês de hoje. */
  desfeito?: string
}

const DP = { nome: 'Departamento Pessoal', uid: 'demonstracao' }
/**
 * Handed to the build, cancel and end functions alike, so this callback never answers true to
 * them, whatever month an example falls in.
 */
const SEMPRE_ABERTO = () => false

const daEmpresa = (codRubr: string, nome: string) => ({ codRubr, nome, ideTabRubr: 'PROPRIA' })

/**
 * Position matters: it gives both the id and the person. With five eligible people the sixth
 * example goes back to the first one, and inserting an item in the middle shifts the ids and
 * people of those after it. Amounts are in centavos, so 3_840 is R$ 38,40.
 */
const EXEMPLOS: Exemplo[] = [
  {
    haMeses: 1,
    natureza: 'horaExtraMes',
    quantidadeMinutos: 240,
    descricao: 'Mutirão de limpeza, autorizado pela supervisão',
  },
  { haMeses: 1, natureza: 'reembolso', valorCentavos: 3_840, descricao: 'Transporte até o exame periódico' },
  {
    haMeses: 1,
    natureza: 'premio',
    valorCentavos: 12_000,
    descricao: 'Mês sem falta nem atraso',
    rubrica: daEmpresa('210', 'Prêmio de assiduidade'),
  },
  { haMeses: 1, natureza: 'descontoAvulso', valorCentavos: 2_500, descricao: 'Segunda via do crachá, com autorização' },
  {
    haMeses: 1,
    natureza: 'gratificacao',
    valorCentavos: 20_000,
    descricao: 'Substituiu a encarregada',
    desfeito: 'Lançado na pessoa errada',
  },
  {
    haMeses: 3,
    natureza: 'reembolso',
    valorCentavos: 4_500,
    descricao: 'Usa o próprio celular no posto',
    rubrica: daEmpresa('320', 'Auxílio celular'),
    recorrencia: {},
  },
  {
    haMeses: 3,
    natureza: 'gratificacao',
    valorCentavos: 18_000,
    descricao: 'Líder da equipe durante a obra',
    recorrencia: {},
    desfeito: 'A obra terminou',
  },
  { haMeses: 0, natureza: 'horaExtraMesDomFer', quantidadeMinutos: 360, descricao: 'Plantão de domingo no cliente' },
]

const aDiaVinteEQuatro = (mes: Mes) => `${mes}-24T14:00:00.000Z`

function lancar(
  pedido: Omit<PedidoDeLancamento, 'empresaId' | 'funcionarioId'>,
  { id: funcionarioId, nome: funcionarioNome, empresaId }: Funcionario,
  em: string,
) {
  const { corpo, erro } = montarLancamento(
    { ...pedido, empresaId, funcionarioId, funcionarioNome },
    DP,
    em,
    SEMPRE_ABERTO,
  )
  // An example that is refused stops the whole generation with its message, instead of silently
  // missing from the data.
  if (!corpo) throw new Error(erro)
  return corpo
}

function lancamentoDeExemplo({ haMeses, desfeito, ...pedido }: Exemplo, pessoa: Funcionario, hoje: Dia) {
  const competencia = somarMeses(hoje, -haMeses).slice(0, 7)
  // The 24th of the current month may still lie ahead, so an entry of this month is dated on its
  // first day.
  const em = haMeses ? aDiaVinteEQuatro(competencia) : `${competencia}-01T03:00:00.000Z`
  const corpo = lancar({ ...pedido, competencia }, pessoa, em)
  if (!desfeito) return corpo
  const mes = hoje.slice(0, 7)
  const retirada = { motivo: desfeito, nome: DP.nome }
  // A recurring entry is ended in the current month and keeps the months before it: one begun in
  // March and generated in June is ended in June. A single entry is cancelled with the same
  // timestamp it was created with.
  const mudanca = corpo.recorrente
    ? encerrarLancamento(corpo, mes, { ...retirada, em: `${mes}-01T03:00:00.000Z` }, SEMPRE_ABERTO)
    : cancelarLancamento(corpo, { ...retirada, em }, SEMPRE_ABERTO)
  // The change is spread last so that its fields replace those of the original entry.
  return { ...corpo, ...mudanca.corpo }
}

/** O relógio só tem o mês passado e este: de antes, as noites lançavam-se pela escala, e são também as que o 13º conta. */
function noitesSemRelogio(hoje: Dia, acervo: Acervo) {
  // Runs from January of last year to two months before the current one. Generated in June, it
  // stops at April, leaving May and June to the clock; in January it stops at November.
  const meses = mesesEntre(`${Number(hoje.slice(0, 4)) - 1}-01`, mesAnterior(hoje.slice(0, 7), 2))
  return noitesDaEscala(meses, acervo).map(({ pessoa, mes, minutos }) =>
    documento('lancamentos_previa', {
      id: `noites-${pessoa.id}-${mes}`,
      ...lancar(
        {
          competencia: mes,
          natureza: 'adicionalNoturnoMes',
          quantidadeMinutos: minutos,
          descricao: 'Noites da escala, pelo livro do posto',
        },
        pessoa,
        aDiaVinteEQuatro(mes),
      ),
    }),
  )
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['escalas', 'escalas/zerar', 'convencoes/rubricas'],
  gerar(hoje, acervo) {
    // Holds those with an active schedule assignment, so the examples fall on people who have
    // somewhere to work.
    const lotadas = new Set(acervo<Lotacao>('escalas').flatMap(l => (l.status === 'Ativo' ? l.funcionarioId : [])))
    // Examples reach back three months at most, so six months since admission keeps each of them
    // inside the contract. Someone without an admission date counts as admitted today and is left
    // out.
    const antigas = acervo<Funcionario>('funcionarios').filter(
      pessoa =>
        pessoa.empresaId === SERVICOS &&
        pessoa.status === 'Ativo' &&
        lotadas.has(pessoa.id) &&
        ehEmpregado(pessoa) &&
        !pessoa.desligamentoEm &&
        (pessoa.admissao ?? hoje) < somarMeses(hoje, -6),
    )
    // Needs at least one eligible person: with an empty list, i % 0 is NaN and there is nobody to
    // assign. The night entries do not depend on this selection.
    return [
      ...EXEMPLOS.map((exemplo, i) =>
        documento('lancamentos_previa', {
          id: `lancamento-${i + 1}`,
          ...lancamentoDeExemplo(exemplo, antigas[i % antigas.length]!, hoje),
        }),
      ),
      ...noitesSemRelogio(hoje, acervo),
    ]
  },
}
