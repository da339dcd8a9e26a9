import { expect, test } from 'vitest'
import { ORIGEM_DA_RESCISAO } from '@/afastamentos/rescisao/rescisaoConfirmada'
import type { Despesa } from '../despesa'
import { custoDaLinhaDaFolha } from './custoDaLinhaDaFolha'
import { lancamentosManuaisDaFolha } from './ponteDaFolha'

test('o campo que falta no fechamento vale zero, e o vale já pago sai do custo com o desconto dele', () => {
  const r = { custoTotal: 3000_00, fgts: 160_00, custoBeneficios: 100_00, custoVTEmpresa: 100_00, descontoVT: 120_00 }
  const coberto = { vt: 1, vr: 0, va: 0 }
  expect(custoDaLinhaDaFolha(r, true, coberto)).toEqual([
    { categoriaId: 'cus-salario', centavos: 2620_00 },
    { categoriaId: 'cus-encargos', centavos: 160_00 },
  ])
  expect(custoDaLinhaDaFolha(r, false, coberto)).toEqual([{ categoriaId: 'des-admin', centavos: 2780_00 }])
})

test.each<[Partial<Despesa>, number]>([
  [{}, 1],
  [{ origem: ORIGEM_DA_RESCISAO }, 0],
  [{ categoriaId: 'cus-provisoes', usoDaProvisao: true }, 0],
])('a conta %j dobra a folha do mês: %i', (mais, quantas) => {
  const conta: Despesa = {
    id: 'd',
    status: 'Pendente',
    valorCentavos: 1,
    categoriaId: 'cus-salario',
    dataCompetencia: '2026-03-10',
    ...mais,
  }
  expect(lancamentosManuaisDaFolha({ competencia: '2026-03', despesas: [conta] }).quantas).toBe(quantas)
})
