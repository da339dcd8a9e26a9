/*
 * Checks what the month's checkup says about Rui's alimony while INSS pays his leave, after he
 * returns, and in December. `ditos` assembles the collections in memory, calculates the month and
 * keeps only the findings about deductions. `fechado` turns a calculated month into the records of
 * a closed payroll, which a later call receives as its past. The first test therefore calculates
 * March before it can ask about April.
 */
import { expect, test } from 'vitest'
import type { Mes } from '@/data/calendario/dias'
import { calcularMesDeUmaVez } from '../calculo/calcularMes'
import { contextoDoAcervo } from '../calculo/contextoDoAcervo'
import { comoLinha } from '../fechamento/planoDoFechamento'
import { idDaFolhaFechada } from '../folhaFechada'
import type { LancamentoDaPrevia } from '../lancamentos/tipos'
import { checkupDoMes } from './checkupDoMes'

/* Rui ganha R$ 3.000,00, e paga R$ 600,00 de pensão. */

const dele = { funcionarioId: 'rui' }
const RUI = {
  ...{ id: 'rui', nome: 'Rui', empresaId: 'e1', admissao: '2023-08-01', salarioCentavos: 3000_00 },
  pensaoAlimenticiaCentavos: 600_00,
}
const desconto = (id: string, descricao: string, resto: Partial<LancamentoDaPrevia>) => ({
  ...{ ...dele, id, descricao, natureza: 'descontoAvulso', situacao: 'ativo', valorCentavos: 600_00 },
  ...resto,
})
/**
 * Repeats from January with no end; the closed variant below stops after March.
 */
const PENSAO = desconto('p', 'Pensão alimentícia', { competencia: '2026-01', recorrente: true, ate: null })
const ENCERRADA = { ...PENSAO, ate: '2026-03', encerradoAPartirDe: '2026-04' }
/**
 * Covers March to June entirely, so those months have no salary to deduct from; in August he is
 * back on salary.
 */
const NO_INSS = { ...dele, motivo: 'inss-doenca', inicio: '2026-02-02', fim: '2026-07-10', fimBusca: '2026-07-10' }

const DOS_DESCONTOS = ['descontos-sem-salario', 'desconto-adiado', 'pensao-sem-desconto', 'pensao-de-outro-valor']

/**
 * `anterior` is spread last, so it adds collections or replaces those above it.
 */
async function ditos(competencia: Mes, lancamentos: object[], anterior?: object) {
  const colecoes: Record<string, object[]> = {
    empresas: [{ id: 'e1', nome: 'Guarda' }],
    funcionarios: [RUI],
    escalas_zeradas: [NO_INSS],
    lancamentos_previa: lancamentos,
    ...anterior,
  }
  // A collection that was not supplied reads as empty. The index serves as `id` only where the
  // record has none, because the record is spread after it.
  const acervo = <T>(colecao: string) => (colecoes[colecao] ?? []).map((dados, i) => ({ id: `${i}`, ...dados }) as T)
  const contexto = contextoDoAcervo(acervo, { competencia, empresaId: 'e1', hoje: '2027-02-10' })
  const mes = calcularMesDeUmaVez(contexto)
  const { achados } = await checkupDoMes(contexto, mes)
  const dosDescontos = achados.filter(({ chave }) => DOS_DESCONTOS.includes(chave))
  return { mes, ditos: Object.fromEntries(dosDescontos.map(({ chave, casos }) => [chave, casos])) }
}

/**
 * Header and line must agree on `id` and `versao`, and `total` must match the single line stored.
 * It takes the first person calculated, which suffices because Rui is the only employee.
 */
function fechado(competencia: Mes, { pessoas }: Awaited<ReturnType<typeof ditos>>['mes']) {
  const id = idDaFolhaFechada(competencia, 'e1')
  const linha = comoLinha(pessoas[0]!)
  return {
    folhas_fechadas: [{ id, competencia, empresaId: 'e1', linhasGuardadas: { versao: 'v', total: 1 } }],
    folhas_fechadas_linhas: [{ registroId: id, versao: 'v', competencia, linha }],
  }
}

test('a pensão dos meses que o INSS paga é dita por nome e valor, e encerrada não se pede outra vez', async () => {
  const marco = await ditos('2026-03', [PENSAO])
  // `\s` also matches a non-breaking space, which currency formatting may put after the symbol.
  expect(marco.ditos).toEqual({ 'descontos-sem-salario': [expect.stringMatching(/^Rui: R\$\s600,00$/)] })
  // O que já ficou de março continua por descontar, e já não há nada a encerrar.
  const abril = await ditos('2026-04', [ENCERRADA], fechado('2026-03', marco.mes))
  expect(abril.ditos).toEqual({ 'desconto-adiado': ['Rui'] })
  // The same April without the closed March says nothing: the postponed deduction is known only
  // through the earlier closing.
  expect((await ditos('2026-04', [ENCERRADA])).ditos).toEqual({})
  // In August there is salary again, but the entry ended in March, so the alimony on his record
  // has no deduction.
  expect((await ditos('2026-08', [ENCERRADA])).ditos).toEqual({ 'pensao-sem-desconto': ['Rui'] })
})

test('em dezembro, a pensão do 13º não é a do mês', async () => {
  const doDecimo = desconto('d', 'Pensão do 13º', { competencia: '2026-12' })
  expect((await ditos('2026-12', [PENSAO, doDecimo])).ditos).toEqual({})
  // Alone, the entry for the 13th salary does not count as the monthly one, so the warning
  // appears.
  expect((await ditos('2026-12', [doDecimo])).ditos).toEqual({ 'pensao-sem-desconto': ['Rui'] })
})
