import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, test } from 'vitest'
import { abrirRegra, type FormularioDaRegra, salvarRegraDeComissao } from '@/vendas/comissoes/salvarRegraDeComissao'
import type { RegraDeComissao } from '@/vendas/comissoes/tipos'
import { abrirCasa } from './paraTestes'

/*
 * Em 1º de março a comissão da Ana baixa de 5% para 3%, e fevereiro ainda está por lançar: rende o que renderia se se tivesse lançado
 * na véspera.
 */

const { gravar, ler, em } = await abrirCasa('2027-01-10', 'Financeiro')
const comissoesDoMes = noServidor<typeof import('@/vendas/comissoes/servidor/comissoesDoMes.funcao')>('comissoesDoMes')

const vendido = { propostaOrigemId: 'p', vendedorId: 'ana', vendedorNome: 'Ana' }
await gravar('contratos/c1', { clienteId: 'sol', vigenciaInicio: '2027-01-01', ...vendido })
const faturar = (mes: string) => {
  const emitida = { status: 'Emitida', competencia: mes, dataEmissao: `${mes}-28`, valorCentavos: 10_000_00 }
  return gravar(`faturas/${mes}`, { numero: mes, clienteId: 'sol', contratoId: 'c1', ...emitida })
}
const deCadaMes = async () => {
  const lidos = await Promise.all(['2027-01', '2027-02', '2027-03'].map(mes => comissoesDoMes({ mes })))
  return lidos.map(({ comissoes }) => (comissoes[0]?.totalCentavos ?? 0) / 100)
}
async function salvar(guardada: RegraDeComissao | null, mudanca: Partial<FormularioDaRegra>) {
  const form = { ...abrirRegra(guardada), ...mudanca }
  await salvarRegraDeComissao({ guardada, form, nomeDe: () => 'Ana' })
  return (await ler<RegraDeComissao>('comissoes_regras')).find(um => um.ativo)!
}

test('a regra que muda vale desse mês em diante; a que estava errada corrige-se', async () => {
  const nova = await salvar(null, { vendedorId: 'ana', percentualPct: 50 })
  for (const mes of ['2027-01', '2027-02', '2027-03']) await faturar(mes)
  // No mês em que se fez, era um engano.
  const regra = await salvar(nova, { percentualPct: 5 })
  em('2027-03-01')
  const mudada = await salvar(regra, { percentualPct: 3 })
  expect(await deCadaMes()).toEqual([500, 500, 300])
  await salvar(mudada, { ativo: false })
  await salvar(null, { vendedorId: 'ana', percentualPct: 4 })
  expect(await deCadaMes()).toEqual([400, 400, 400])
})
