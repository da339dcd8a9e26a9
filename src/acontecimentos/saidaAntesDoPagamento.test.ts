import { expect, test } from 'vitest'
import { apurarDeTeste, congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { linhaDaPessoa } from '@/folha/folhaFechada'
import { abrirCasa, mesPago } from './paraTestes'

/* A folha de novembro fecha a 2 de dezembro, para se pagar a 4. No dia 3 o RH sabe que a Bia saiu a 10 de novembro. */

test('da folha que ainda não se pagou, nada se pede à pessoa: corrigida antes, paga os dias dela, e o termo o resto', async () => {
  const casa = await abrirCasa('2026-12-02', 'RH')
  const { em, gravar, banco, fecharFolha } = casa
  await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
  const ficha = { status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: 3000_00 }
  await gravar('funcionarios/bia', { nome: 'Bia', ...ficha, admissao: '2025-07-01', pontoDesde: '2027-06-01' })
  await fecharFolha('2026-11', 'e1', '2026-12-04')
  const novembro = mesPago(casa, '2026-11')
  const depoisDaSaida = async () => {
    const { pagoDepoisDaSaida, porPagarDepoisDaSaida } = await apurarDeTeste(banco, 'bia', '2026-11-10')
    return [pagoDepoisDaSaida, porPagarDepoisDaSaida].map(meses => meses.map(({ centavos }) => centavos))
  }

  em('2026-12-04')
  expect(await depoisDaSaida()).toEqual([[1826_40], []])
  em('2026-12-03')
  expect(await depoisDaSaida()).toEqual([[], [1826_40]])
  const origem = await congelarAcerto(banco, 'bia', { desligamento: '2026-11-10' })
  expect(origem.liquidoCentavos).toBe(11493_48)
  const pedido = { acao: 'confirmarDesligamento', funcionarioId: 'bia', origem, conferiuMesFechado: true } as const
  await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>(pedido)
  await novembro.reabrirEFecharSo('bia')
  expect(linhaDaPessoa(await novembro.lerPaga(), 'bia')!.r.liquido).toBe(925_00)
  em('2026-12-04')
  expect(await depoisDaSaida()).toEqual([[], []])
})
