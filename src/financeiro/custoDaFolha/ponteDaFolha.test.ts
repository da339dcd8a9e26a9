import { expect, test } from 'vitest'
import { ORIGEM_DA_RESCISAO } from '@/afastamentos/rescisao/rescisaoConfirmada'
import { somaDe } from '@/data/empresa/somaDe'
import { resultadoDeTeste } from '@/folha/calculo/paraTestes'
import type { LinhaDaFolhaFechada } from '@/folha/folhaFechada'
import type { Despesa } from '../despesa'
import { custoDaLinhaDaFolha } from './custoDaLinhaDaFolha'
import { lancamentosManuaisDaFolha, ponteDaFolha } from './ponteDaFolha'

test('o campo que falta no fechamento vale zero, e o vale já pago sai do custo com o desconto dele', () => {
  const r = { custoTotal: 3000_00, fgts: 160_00, custoBeneficios: 100_00, custoVTEmpresa: 100_00, descontoVT: 120_00 }
  const coberto = { vt: 1, vr: 0, va: 0 }
  expect(custoDaLinhaDaFolha(r, true, coberto)).toEqual([
    { categoriaId: 'cus-salario', centavos: 2620_00 },
    { categoriaId: 'cus-encargos', centavos: 160_00 },
  ])
  expect(custoDaLinhaDaFolha(r, false, coberto)).toEqual([{ categoriaId: 'des-admin', centavos: 2780_00 }])
})

test('quem muda de posto custa a cada um os dias que lá passou, e nenhum centavo se perde', () => {
  const r = resultadoDeTeste({ custoTotal: 6000_01, fgts: 400_00, inssPatronal: 0, provisoes: 0 })
  const ana = { funcionarioId: 'ana', postoId: 'novo', r } as LinhaDaFolhaFechada
  const postos = [
    { postoId: 'antigo', dias: 22 },
    { postoId: 'novo', dias: 8 },
  ]
  const linhas = [
    { ...ana, postos },
    { ...ana, funcionarioId: 'bia' },
  ]
  const { despesas, totalCentavos } = ponteDaFolha({ fechada: { competencia: '2026-11', empresaId: 'e1', linhas } })
  expect(totalCentavos).toBe(2 * 6000_01)
  const doPosto = (qual: string) => despesas.filter(({ postoId }) => postoId === qual)
  expect(doPosto('antigo').map(({ pessoas }) => pessoas)).toEqual([1, 1])
  expect(doPosto('novo').map(({ pessoas }) => pessoas)).toEqual([2, 2])
  expect(somaDe(doPosto('antigo'), ({ valorCentavos }) => valorCentavos)).toBe(4400_00)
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
