import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, test } from 'vitest'
import { apurarDeTeste, congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { Dia, Mes } from '@/data/calendario/dias'
import { assinaturaDaLinha } from '@/folha/fechamento/planoDoFechamento'
import { gravarLancamentos } from '@/folha/lancamentos/gravarLancamentos'
import { abrirCasa } from './paraTestes'

/* Bia saiu a 13 de outubro, e o RH só o soube em dezembro, com as folhas de outubro e de novembro pagas com ela. */

const { em, gravar, banco, folha, fecharFolha } = await abrirCasa('2026-11-03', 'RH')
const mudarFolha = noServidor<typeof import('@/folha/fechamento/servidor/mudarFechamento.funcao')>('mudarFechamento')
const SAIDA = '2026-10-13'

await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
for (const id of ['ana', 'bia']) {
  const ficha = { nome: id, status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: 3000_00 }
  await gravar(`funcionarios/${id}`, { ...ficha, admissao: '2025-07-01', pontoDesde: '2027-06-01' })
}
const outubro = await fecharFolha('2026-10', 'e1', '2026-11-05')
em('2026-12-03')
const novembro = await fecharFolha('2026-11', 'e1', '2026-12-04')
em('2026-12-08')

const pagoAMais = async (desligamento: Dia) =>
  (await apurarDeTeste(banco, 'bia', desligamento)).pagoDepoisDaSaida.map(um => [um.competencia, um.centavos])
/** O de um mês inteiro, e o dos treze dias. */
const [INTEIRO, TREZE_DIAS] = [2751_40, 1202_50]

test('o acerto diz quanto se pagou por dias depois da saída, e leva o que dele se lança', async () => {
  expect(await pagoAMais('2026-10-31')).toEqual([['2026-11', INTEIRO]])
  const devolve = [
    ['2026-10', INTEIRO - TREZE_DIAS],
    ['2026-11', INTEIRO],
  ]
  expect(await pagoAMais(SAIDA)).toEqual(devolve)

  const antes = await congelarAcerto(banco, 'bia', { desligamento: SAIDA })
  const desconto = {
    natureza: 'descontoAvulso',
    descricao: 'Dias depois da saída',
    valorCentavos: INTEIRO - TREZE_DIAS,
  } as const
  await gravarLancamentos([{ id: 'l', funcionarioId: 'bia', empresaId: 'e1', competencia: '2026-12', ...desconto }])
  const origem = await congelarAcerto(banco, 'bia', { desligamento: SAIDA })
  expect(antes.liquidoCentavos - origem.liquidoCentavos).toBe(INTEIRO - TREZE_DIAS)
  const pedido = { acao: 'confirmarDesligamento', funcionarioId: 'bia', origem, conferiuMesFechado: true } as const
  await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>(pedido)

  async function fecharDeNovo(id: string, mes: Mes) {
    await mudarFolha({ id, acao: 'reabrirPessoa', funcionarioId: 'bia', motivo: 'Saiu em outubro' })
    const bia = (await folha(mes, 'e1')).saidas.find(({ func }) => func.id === 'bia')
    const assinatura = bia ? assinaturaDaLinha(bia) : ''
    return mudarFolha({ id, acao: 'fecharPessoa', funcionarioId: 'bia', assinatura })
  }
  expect(await fecharDeNovo(outubro, '2026-10')).toMatchObject({ totalLiquidoCentavos: INTEIRO + TREZE_DIAS })
  await expect(fecharDeNovo(novembro, '2026-11')).rejects.toThrow('desligada antes do mês')
  // Corrigida a folha, o dinheiro continua com ela.
  expect(await pagoAMais(SAIDA)).toEqual(devolve)
})
