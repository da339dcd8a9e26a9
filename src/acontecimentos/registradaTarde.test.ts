import { lerComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { partesDaLinha } from '@/folha/fechamento/partesDoPagamento'
import { mudarFechamento } from '@/folha/fechamento/usePedidoDoFechamento'
import { FOLHA_COM_LINHAS } from '@/folha/folhaFechada'
import { abrirCasa } from './paraTestes'

/* Bia trabalha desde 25 de abril, e só se registra a 8 de maio: a folha de abril já se tinha pago no dia 5, sem ela. */

const { em, gravar, banco, aConferir, fecharFolha } = await abrirCasa('2026-05-04', 'RH')
const ficha = {
  status: 'Ativo',
  empresaId: 'e1',
  cargo: 'Porteiro',
  salarioCentavos: 3000_00,
  pontoDesde: '2027-06-01',
}
await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
await gravar('funcionarios/ana', { ...ficha, nome: 'Ana', admissao: '2024-01-10' })
const abril = await fecharFolha('2026-04', 'e1', '2026-05-05')
em('2026-05-08')
await gravar('funcionarios/bia', { ...ficha, nome: 'Bia', admissao: '2026-04-25' })

test('o mês pago que se reabre por outra pessoa diz quem entra nele, e quanto falta pagar-lhe', async () => {
  const quemFalta = async (mes: string) => {
    const achados = await aConferir(mes, 'e1')
    return [achados['sem-o-mes-anterior'], achados['entra-no-mes-pago']?.map(caso => caso.replace('\u00a0', ' '))]
  }
  expect([await quemFalta('2026-04'), await quemFalta('2026-05')]).toEqual([
    [undefined, undefined],
    [['Bia'], undefined],
  ])
  await mudarFechamento({ id: abril, acao: 'reabrir', motivo: 'Faltou o prêmio da Ana' })
  expect(await quemFalta('2026-04')).toEqual([undefined, ['Bia: R$ 555,00']])

  await fecharFolha('2026-04', 'e1', '2026-05-20', [], '', [])
  const folha = (await lerComLinhas(banco, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, abril))!
  expect(folha.linhas.map(({ r }) => partesDaLinha(r, folha).map(({ em }) => em))).toEqual([
    ['2026-05-05'],
    ['2026-05-20'],
  ])
  expect(await quemFalta('2026-05')).toEqual([undefined, undefined])
})
