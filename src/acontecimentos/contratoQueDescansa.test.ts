import { describe, expect, test } from 'vitest'
import type { Dia } from '@/data/calendario/dias'
import { situacaoDoContrato } from '@/faturamento/contratos/contratoSituacao'
import { calcularAFaturar } from '@/faturamento/emitir/aFaturar'
import { impedimentosDoMes } from '@/faturamento/fechamento/fecharOMes'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { abrirCasa } from './paraTestes'

/* O contrato de uma escola descansa em janeiro e volta em fevereiro. */

const { em, gravar, ler, rotina } = await abrirCasa('2026-12-01')
const CHEIO = 20_000_00

await gravar('config/faturamento', { auditoria: { ligada: false } })
await gravar('empresas/e', { nome: 'Atalaia', cnpj: '11222333000181' })
await gravar('clientes/escola', { nome: 'Escola' })

describe('suspenso em janeiro, e de volta em fevereiro', () => {
  /** O dia em que se disse que descansa, e o dia em que se disse que voltou. */
  const DITO: Record<string, [suspenso: Dia, deVolta: Dia]> = {
    'a-tempo': ['2027-01-04', '2027-02-01'],
    'de-vespera': ['2026-12-28', '2027-01-29'],
    depois: ['2027-02-10', '2027-02-11'],
  }

  test('cobra-se dezembro e fevereiro, e nada de janeiro, diga-se quando se disser', async () => {
    const dizer = (numero: string, dia: Dia, status: string, valeDesde: Dia) => async () => {
      em(dia, '05:00')
      await gravar(`contratos/${numero}`, { status, valeDesde })
    }
    const faturar = (dia: Dia) => async () => {
      em(dia, '06:00')
      await rotina('faturarOMes')
    }
    const vida: [Dia, () => Promise<void>][] = ['2027-01-01', '2027-02-01', '2027-03-01'].map(dia => [
      dia,
      faturar(dia),
    ])
    for (const [numero, [suspenso, deVolta]] of Object.entries(DITO)) {
      const daEscola = { clienteId: 'escola', empresaId: 'e', vigenciaInicio: '2026-02-01', diaVencimento: 10 }
      await gravar(`contratos/${numero}`, { ...daEscola, numero, status: 'Ativo', valorMensalCentavos: CHEIO })
      vida.push([suspenso, dizer(numero, suspenso, 'Suspenso', '2027-01-01')])
      vida.push([deVolta, dizer(numero, deVolta, 'Ativo', '2027-02-01')])
    }
    for (const [, acontece] of vida.sort(([a], [b]) => a.localeCompare(b))) await acontece()

    const nada = { encerramentos: [], medicoes: [], empresas: [], clientes: [], postos: [] }
    const contratos = await ler<Contrato>('contratos')
    const faturas = await ler<Fatura>('faturas')
    const dados = { ...nada, contratos, faturas, hoje: '2027-02-28' }
    const cobrados = (numero: string) =>
      faturas.flatMap(({ contratoId, competencia }) => (contratoId === numero ? competencia! : [])).sort()
    expect(cobrados('a-tempo')).toEqual(['2026-12', '2027-02'])
    expect(cobrados('de-vespera')).toEqual(['2026-12', '2027-02'])
    // A prevista já tinha nascido quando se soube: espera por alguém, que lê porquê.
    expect(cobrados('depois')).toEqual(['2026-12', '2027-01', '2027-02'])

    const { itens } = calcularAFaturar({ ...dados, centralLigada: false, config: null })
    const deJaneiro = itens.filter(({ competencia }) => competencia === '2027-01')
    expect(deJaneiro.map(({ contratoId }) => contratoId)).toEqual(['depois'])
    expect(deJaneiro[0]!.alertas).toContain(
      'há uma prevista, mas o contrato não vigora neste mês — confira se é para faturar',
    )
    const fechar = { ...dados, mes: '2027-01', fechadoAte: '2026-12', notas: [], pedidos: [], cfgFat: null }
    expect(impedimentosDoMes(fechar).map(({ titulo }) => titulo)).toEqual(['1 fatura prevista sem emitir'])

    const deVespera = contratos.find(({ numero }) => numero === 'de-vespera')!
    const situacaoEm = (dia: Dia) => situacaoDoContrato(deVespera, [], dia).situacao
    expect(['2026-12-28', '2027-01-31', '2027-02-01'].map(situacaoEm)).toEqual(['ativo', 'suspenso', 'ativo'])
  })
})
