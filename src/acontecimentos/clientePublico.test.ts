import { expect, test } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { abrirContrato, camposDoContrato } from '@/faturamento/contratos/formulario/formularioDoContrato'
import { criarContrato } from '@/faturamento/contratos/formulario/salvarContrato'
import { acaoDaFatura } from '@/faturamento/fatura/acaoDaFatura'
import { saldoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { avisoDoOrgaoFederal } from '@/faturamento/retencoes/retencoesNaBaixa'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { montarDemonstrativo } from '@/financeiro/demonstrativos/motor/montarDemonstrativo'
import { lerFiltros } from '@/financeiro/demonstrativos/quadro/filtros'
import { pontosDeSaldo } from '@/financeiro/demonstrativos/saldos/saldosDasContas'
import { saldoEmCaixa } from '@/financeiro/projecao/saldoEmCaixa'
import { abrirCasa } from './paraTestes'

/*
 * Um ministério quer o número do empenho na fatura, retém num depósito a parte das férias e do 13º da equipe, e paga a de outubro
 * noventa dias depois de vencer, já em 2027, quando não se sabe ainda quanto de imposto ele tem de reter.
 */

const { em, gravar, ler, rotina, servidor } = await abrirCasa('2026-10-01')

await gravar('config/faturamento', { auditoria: { ligada: false } })
await gravar('empresas/e', { nome: 'Sul', cnpj: '11.222.333/0001-81', regimeTributario: 'presumido' })
await gravar('clientes/c', { nome: 'Ministério', cnpj: '11.444.777/0001-61', tipoTomador: 'orgao_federal' })
for (const [id, entraNoCaixa] of Object.entries({ corrente: true, vinculada: false }))
  await gravar(`contas_financeiras/${id}`, {
    ...{ apelido: `Conta ${id}`, tipo: 'corrente', empresaId: 'e', entraNoCaixa },
    saldo: { valorCentavos: 1_000_00, em: '2027-01-31', origem: 'digitado' },
  })

const faturas = () => ler<Fatura>('faturas')
const doMes = async (mes: string) => (await faturas()).find(({ competencia }) => competencia === mes)!

test('a fatura, a baixa e o caixa', async () => {
  const termos: Partial<Contrato> = {
    ...{ empresaId: 'e', clienteId: 'c', status: 'Ativo', diaVencimento: 20, administracaoPublica: true },
    ...{ descricao: 'Vigilância', valorMensalCentavos: 10_000_00, vigenciaInicio: '2026-10-01' },
    retencoes: { inssRetido: true, inssPct: 11, orgaoFederal: true },
    faturamento: { observacoes: 'Empenho 2026NE41', emitirDireto: true },
  }
  await criarContrato(camposDoContrato(abrirContrato(termos), {}, 'Marta', ''), [])
  for (const dia of ['2026-11-01', '2026-12-01', '2027-01-01']) {
    em(dia)
    await rotina('faturarOMes')
    await servidor.gatilhos.esperar()
  }
  // Sai sozinha, mas alguém lê o empenho que lhe falta e, desde janeiro, o imposto que ainda ninguém sabe.
  const empenho = 'para faturar, o contrato diz: Empenho 2026NE41'
  expect((await doMes('2026-11')).auditoria).toEqual({ emTriagem: false, alertaAutomatico: true, achados: [empenho] })
  expect(await doMes('2026-12')).toMatchObject({
    status: 'Emitida',
    auditoria: {
      achados: [expect.stringMatching(/^A retenção de órgão federal .* ainda não tem percentual/), empenho],
    },
  })

  em('2027-02-18')
  const { id: faturaId } = await doMes('2026-10')
  const [contrato = null] = await ler<Contrato>('contratos')
  expect(avisoDoOrgaoFederal(await doMes('2026-10'), contrato, hoje())).toContain('confira no comprovante')
  const receber = async (contaBancariaId: string, valorCentavos: number) => {
    const dinheiro = { em: hoje(), valorCentavos, saldoVistoCentavos: saldoDaFatura(await doMes('2026-10')) }
    return acaoDaFatura({ acao: 'receber', faturaId, chave: contaBancariaId, contaBancariaId, ...dinheiro })
  }
  await receber('corrente', 7_000_00)
  expect(await receber('vinculada', 955_00)).toMatchObject({ texto: 'Fatura quitada.' })

  // O depósito é da empresa, mas não é dinheiro com que se pague a folha, nem dinheiro que andou sem lançamento.
  const contas = await ler<ContaFinanceira>('contas_financeiras')
  const titulos = { faturas: await faturas(), despesas: [], transferencias: [], contratos: [] }
  const dados = { ...titulos, contas, pontos: pontosDeSaldo(contas, []) }
  expect(saldoEmCaixa(dados, hoje()).totalCentavos).toBe(8_000_00)
  const recorte = lerFiltros(new URLSearchParams('de=2027-02&ate=2027-02'), 'dfc', hoje())
  expect(montarDemonstrativo('dfc', recorte, [], hoje(), dados).avisos).toContainEqual(
    expect.stringMatching(/^Do não explicado, .*955,00 entraram em Conta vinculada/),
  )
})
