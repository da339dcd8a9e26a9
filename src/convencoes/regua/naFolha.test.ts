import { expect, test } from 'vitest'
import { calcularMesDeUmaVez } from '@/folha/calculo/calcularMes'
import { contextoDoAcervo } from '@/folha/calculo/contextoDoAcervo'
import { montarFolhaFechada } from '@/folha/fechamento/montarFolhaFechada'
import { comoLinha } from '@/folha/fechamento/planoDoFechamento'
import { achadosDasPessoas } from '@/folha/previa/achadosDoMes'
import type { Instrumento } from '../instrumentos'
import { acordo, convencao, ligadas, SINDICATOS, versoes } from './paraTestes'

const politica = (id: string, valorCentavos: number, resto: object = {}) => ({
  id,
  nome: id,
  categoria: 'vigilancia',
  uf: 'RJ',
  municipios: [],
  vigenteDe: '2026-01-01',
  situacao: 'ativa',
  alimentacao: [{ id: 'vr', tipo: 'VR', nome: 'Tíquete', valorCentavos, unidade: 'plantao', clausula: '' }],
  ...resto,
})
const politicasBeneficio = [
  politica('do-estado', 3000),
  politica('velha', 4000, { uf: 'SP', substituidaPor: { id: 'nova', aPartirDe: '2026-10-01' } }),
  politica('nova', 5000, { uf: 'SP', vigenteDe: '2026-10-01' }),
]
const tabela = (id: string, uf: string, centavos: number) => ({
  id,
  nome: id,
  uf,
  categoria: 'vigilancia',
  vigenteDe: '2026-01-01',
  pisos: [{ funcao: 'vigilante', centavos }],
})

function calcular(chaves: object, instrumentos: Instrumento[], mais: Record<string, object[]> = {}) {
  const dela = { funcionarioId: 'ana' }
  const colecoes: Record<string, object[]> = {
    instrumentos,
    sindicatos: SINDICATOS,
    empresas: [{ id: 'e1', nome: 'Guarda' }],
    config: [{ id: 'dp', politicasBeneficio, ...chaves }],
    convencoes: [tabela('do-lugar', 'RJ', 230_000), tabela('citada', 'SP', 240_000)],
    funcionarios: [
      {
        id: 'ana',
        nome: 'Ana',
        cargo: 'Vigilante',
        empresaId: 'e1',
        admissao: '2024-03-04',
        salarioCentavos: 220_000,
        usaVR: true,
        vinculo: 'CLT - Prazo Indeterminado',
      },
    ],
    postos: [{ id: 'p1', nome: 'Cais', uf: 'RJ', municipio: 'Niterói' }],
    escalas: [{ ...dela, id: 'l', postoId: 'p1', status: 'Ativo', tipoJornada: '12x36', diaBase: '2026-11-01' }],
    lancamentos_previa: [
      {
        ...dela,
        id: 'n',
        natureza: 'adicionalNoturnoMes',
        competencia: '2026-11',
        situacao: 'ativo',
        valorCentavos: 0,
        quantidadeMinutos: 525,
      },
    ],
    ...mais,
  }
  const acervo = <T>(colecao: string) => (colecoes[colecao] ?? []) as T[]
  const contexto = contextoDoAcervo(acervo, { competencia: '2026-11', empresaId: 'e1', hoje: '2026-11-01' })
  return { contexto, mes: calcularMesDeUmaVez(contexto) }
}

function folha(...pedido: Parameters<typeof calcular>) {
  const { contexto, mes } = calcular(...pedido)
  const { r, beneficios } = mes.pessoas[0]!
  const piso = achadosDasPessoas(contexto, mes).find(({ chave }) => chave === 'abaixo-do-piso')?.casos[0]
  return [r.adicionalNoturno, beneficios.vr.brutoCentavos / beneficios.vr.pagos, piso?.replace(/\D/g, '')]
}

const CLAUSULAS = {
  beneficioPoliticaId: 'velha',
  bibliotecaConvencaoId: 'citada',
  adicionais: { noturnoPercentual: 30 },
}
const CCT = convencao('cct', { versoes: versoes(CLAUSULAS) })
const ACORDO_DE_ANTES = {
  ...acordo('x'),
  empresaIds: [],
  anteriores: [{ campo: 'empresaIds', ate: '2026-11-30', valor: ['e1'] }],
}
const [DE_ANTES, DA_CONVENCAO] = [
  [2000, 3000, '230000'],
  [3000, 5000, '240000'],
]

test.each([
  ['sem a chave', {}, [CCT], DE_ANTES],
  ['com a chave', ligadas(), [CCT], DA_CONVENCAO],
  ['num lugar ambíguo', ligadas(), [CCT, convencao('outra')], DE_ANTES],
  ['num acordo que nada diz', ligadas(), [CCT, acordo('x')], DE_ANTES],
  ['num acordo de que a empresa só saiu em dezembro', ligadas(), [CCT, ACORDO_DE_ANTES], DE_ANTES],
  ['no mesmo acordo, com a soma', ligadas('soma'), [CCT, acordo('x')], DA_CONVENCAO],
  ['citando a política que não existe', ligadas(), [acordo('x', { beneficioPoliticaId: 'sumiu' })], DE_ANTES],
])('o noturno, o vale e o piso %s', (_, chaves, instrumentos, esperado) =>
  expect(folha(chaves, instrumentos)).toEqual(esperado),
)

test.each([
  ['sem a chave, que ligou depois', {}, ligadas('soma'), {}, DE_ANTES],
  ['com a chave, que desligou depois', ligadas('soma'), {}, {}, DA_CONVENCAO],
  ['com a soma, que desligou depois', ligadas('soma'), ligadas(), {}, DA_CONVENCAO],
  ['sem a chave, e foi reaberto', {}, ligadas('soma'), { reabertaEm: '2026-12-10T12:00:00Z' }, DA_CONVENCAO],
  ['sem a chave, e a pessoa foi reaberta', {}, ligadas('soma'), { pessoasReabertas: ['ana'] }, DA_CONVENCAO],
])('refazer o mês que fechou %s', (_, noFechamento, hoje, reabertura, esperado) => {
  const instrumentos = [CCT, acordo('x')]
  const pagas = calcular(noFechamento, instrumentos).mes.pessoas.map(comoLinha)
  const { linhas, ...cabecalho } = montarFolhaFechada('2026-11', 'Rosa', '2026-12-01T12:00:00Z', pagas)
  const fechado = {
    folhas_fechadas: [{ ...cabecalho, ...reabertura, id: '2026-11', linhasGuardadas: { versao: 'v', total: 1 } }],
    folhas_fechadas_linhas: [{ id: 'l', registroId: '2026-11', versao: 'v', competencia: '2026-11', linha: linhas[0] }],
  }
  expect(folha(hoje, instrumentos, fechado).slice(0, 2)).toEqual(esperado.slice(0, 2))
})

test('no lugar ambíguo vale a convenção escolhida na ficha do posto, se o cadastro não lhe dá outra', () => {
  const postos = [{ id: 'p1', uf: 'RJ', municipio: 'Niterói', convencoes: { vigilancia: 'citada' } }]
  const noturnoCom = (outra: Partial<Instrumento>) => folha(ligadas(), [CCT, convencao('outra', outra)], { postos })[0]
  expect([noturnoCom({}), noturnoCom({ postosQueEscolheram: ['p1'] })]).toEqual([3000, 2000])
})
