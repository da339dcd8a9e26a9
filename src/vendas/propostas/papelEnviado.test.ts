/*
 * Covers what a proposal shows its client: the stored copy of a sent proposal, the accepted price,
 * the measured indicators, the split of a contract by year and the list of functions. The inputs
 * are deliberately dirty or out of order, so the tests pin down what gets cleaned, dropped or
 * refused.
 */
import { expect, test } from 'vitest'
import { funcoesDaProposta } from './funcoes'
import { indicadoresMedidos, lerIndicadores } from './indicadores'
import { lerPapelEnviado } from './papelEnviado'
import { comoSeAceitou, type PropostaMontada } from './tela/useFontesDaProposta'
import type { Proposta } from './tipos'
import { anosDoContrato, valoresPorAno } from './valoresPorAno'

/**
 * The least a price line needs to be readable: a text cargo and a map in detalhe.
 */
const linha = { cargo: 'Vigilante', detalhe: {}, quantidade: 1 }

test('um papel que não se lê volta nulo; o que se lê vem limpo, e mexer nele não mexe no guardado', () => {
  const papel = {
    dados: {
      numero: 7,
      emitidaEm: '2026-03-01T10:00:00Z',
      textos: { sumiu: 'x', 'cond.reajuste': ['errado'] },
      supervisor: 'Ana',
      indicadores: {
        de: '2026-01',
        ate: '2026-03-31',
        rondas: { pct: 100.07, base: 300 },
        cobertura: { pct: 1, base: 0 },
      },
    },
    resultado: { linhas: [linha] },
  }
  const lido = lerPapelEnviado(papel)!
  // The number becomes text and the timestamp is cut to its day. An unknown block, a list where a
  // block's text belongs and a supervisor given as a bare name are all discarded.
  expect(lido.d).toMatchObject({ numero: '7', clienteNome: '', emitidaEm: '2026-03-01', textos: {}, supervisor: null })
  // A percentage above 100 is held at 100, and an indicator with base 0 disappears.
  expect(lido.d.indicadores).toEqual({ de: '2026-01', ate: '2026-03-31', rondas: { pct: 100, base: 300 } })
  lido.r.linhas[0]!.cargo = 'Porteiro'
  expect(papel.resultado.linhas[0]!.cargo).toBe('Vigilante')
  // One failure per case: no result, no lines, a line without detalhe, a line without cargo. Each
  // makes the whole copy unreadable.
  for (const resultado of [null, {}, { linhas: [{ cargo: 'Vigilante' }] }, { linhas: [{ detalhe: {} }] }])
    expect(lerPapelEnviado({ ...papel, resultado })).toBeNull()
})

test('o papel de uma proposta aceita diz o valor aceito, e não o de hoje', () => {
  const papelEnviado = { dados: {}, resultado: { linhas: [linha], totalMensalCentavos: 4_219_948 } }
  const hoje = { marca: {}, preco: { resultado: { totalMensalCentavos: 4_036_842 } } } as PropostaMontada
  const total = (status: string) =>
    comoSeAceitou({ status, papelEnviado } as unknown as Proposta, hoje).preco.resultado.totalMensalCentavos
  // Merely sent, the proposal shows today's price; once accepted, it shows the stored one.
  expect([total('Enviada'), total('Aceita')]).toEqual([4_036_842, 4_219_948])
})

test('um indicador só sai com base bastante, e 99,96% não vira 100%', () => {
  const mes = (competencia: string, medidoAte: string, total: number) => ({
    competencia,
    medidoAte,
    pontualidade: { sim: total - (competencia === '2026-02' ? 1 : 0), total, pessoas: total / 10, soPeloRosto: true },
    rondas: { sim: 10, total: 60 },
  })
  // Months arrive out of order, and the last has no valid measuring day, so its 9000 records must
  // not count.
  const meses = [mes('2026-02', '2026-02-28', 1500), mes('2026-01', '2026-01-31', 1000), mes('2026-03', 'ontem', 9000)]
  // 2499 of 2500 is 99.96%, which would round to 100.0 but must stay at 99.9. People are the
  // larger month's 150, not the sum of 250.
  expect(indicadoresMedidos(meses)).toEqual({
    de: '2026-01',
    ate: '2026-02-28',
    pontualidade: { pct: 99.9, base: 2500, pessoas: 150, soPeloRosto: true },
  })
  // A single month without soPeloRosto is enough to remove the mark from the combined figure.
  const digitada = { ...meses[1]!, pontualidade: { ...meses[1]!.pontualidade, soPeloRosto: false } }
  expect(indicadoresMedidos([meses[0]!, digitada])?.pontualidade).not.toHaveProperty('soPeloRosto')
  expect(indicadoresMedidos([mes('2026-01', '2026-01-31', 10)])).toBeNull()
  expect(lerIndicadores({ de: '2026-01', ate: '2026-03-31' })).toBeNull()
})

test('o contrato se reparte pelos anos, e em 2027 a CBS e o IBS vêm por fora', () => {
  expect(anosDoContrato('2026-11', 15)).toEqual([
    { ano: 2026, meses: 2, deMes: '2026-11', ateMes: '2026-12' },
    { ano: 2027, meses: 12, deMes: '2027-01', ateMes: '2027-12' },
    { ano: 2028, meses: 1, deMes: '2028-01', ateMes: '2028-01' },
  ])
  // Month 13, a term of 601 months and a missing start each give no years instead of an error.
  expect([anosDoContrato('2026-13', 1), anosDoContrato('2026-01', 601), anosDoContrato(undefined, 1)]).toEqual([
    [],
    [],
    [],
  ])
  const [em2026, em2027] = valoresPorAno({
    inicio: '2026-11',
    meses: 14,
    modoTributo: 'unico',
    // Returning the year as the price makes the sums easy to trace: two months of 2026 give 4052.
    mensalDoAno: ano => ano,
  })
  expect(em2026).toMatchObject({
    mensalCentavos: 2026,
    totalCentavos: 4052,
    temPisCofins: true,
    porFora: [],
    avisos: [],
  })
  expect(em2027!.porFora.map(({ rotulo }) => rotulo)).toEqual(['CBS', 'IBS'])
  expect(em2027!.avisos).toHaveLength(1)
})

test('as funções da proposta saem na ordem do catálogo, e o brigadista é bombeiro', () => {
  // Motorista belongs to no listed family and drops out, while the two guard titles merge into one
  // entry.
  const cargos = ['Brigadista líder', 'Auxiliar de Serviços Gerais', 'Vigilante', 'Motorista', 'Vigilante líder']
  expect(funcoesDaProposta(cargos).map(({ familia }) => familia)).toEqual(['vigilancia', 'limpeza', 'bombeiro'])
})
