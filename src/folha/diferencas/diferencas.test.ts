import { expect, test } from 'vitest'
import { fonteDaBase } from '@/data/base/fonte'
import { resultadoDeTeste } from '../calculo/paraTestes'
import type { ResultadoDaFolha } from '../calculo/tipos'
import type { LinhaDaFolhaFechada } from '../folhaFechada'
import { type Comparacao, diferencasDaPessoa } from './diferencasDaPessoa'
import { linhaDaComplementar } from './linhaDaComplementar'
import { pessoasARever } from './recados'

const paga = (r: Partial<ResultadoDaFolha> = {}): LinhaDaFolhaFechada => ({
  funcionarioId: 'ana',
  funcionarioNome: 'Ana',
  postoId: null,
  postoNome: '',
  faltas: 0,
  memoria: [],
  r: resultadoDeTeste(r),
})
const hoje = (r: Partial<ResultadoDaFolha> = {}, faltas = 0) => ({ r: resultadoDeTeste(r), faltas })
const comparar = (mudancas: Partial<Comparacao>) =>
  diferencasDaPessoa({ competencia: '2026-05', linha: paga(), agora: hoje(), lancados: [], ...mudancas })

const COM_FALTA = hoje({ descontoFaltas: 108_44 }, 1)
const AFASTADA = { avosDeAfastamento: 3, salarioBase: 2252_16, periculosidade: 675_65 }
const AUMENTO = { r: resultadoDeTeste({ salarioBase: 2602_40, periculosidade: 780_72 }), de: 2502_40, para: 2602_40 }
const lancado = <N extends string>(natureza: N, valorCentavos: number, origem?: string) => [
  { natureza, valorCentavos, origem },
]

test.each<[string, Partial<Comparacao>, [string, number, string][], string[]?]>([
  ['falta nova', { agora: COM_FALTA }, [['faltasAnteriores', 108_44, '1 falta(s) a mais em 05/2026']]],
  ['falta já lançada', { agora: COM_FALTA, lancados: lancado('faltasAnteriores', 108_44) }, []],
  [
    'metade lançada',
    { agora: COM_FALTA, lancados: lancado('faltasAnteriores', 54_22) },
    [['faltasAnteriores', 54_22, 'acerto da diferença de faltas']],
  ],
  [
    'lançada à mão não abate',
    { agora: COM_FALTA, lancados: lancado('faltasAnteriores', 108_44, 'avulso') },
    [['faltasAnteriores', 108_44, 'a mais']],
  ],
  [
    'falta lançada e depois abonada',
    { lancados: lancado('faltasAnteriores', 108_44) },
    [['estornoFaltasAnteriores', 108_44, 'acerto']],
  ],
  [
    'hora extra',
    { agora: hoje({ horaExtra: 50_00 }) },
    [['horaExtraAnterior', 50_00, 'hora extra de 05/2026 a pagar']],
  ],
  [
    'afastamento',
    { agora: hoje(AFASTADA) },
    [['afastamentoAnterior', 325_31, '3 dias de afastamento em 05/2026 registrados']],
  ],
  [
    'afastamento descontado e desfeito',
    { lancados: lancado('afastamentoAnterior', 325_31) },
    [['estornoAfastamentoAnterior', 325_31, 'acerto do afastamento']],
  ],
  ['afastamento que a empresa não refaz', { agora: hoje(AFASTADA), afastamento: 'nunca' }, [], ['manter o valor pago']],
  ['afastamento junto com férias', { agora: hoje({ avosDeAfastamento: 3, avosFerias: 5 }) }, [], ['confira à mão']],
  [
    'aumento retroativo',
    { pelaVigencia: AUMENTO },
    [['diferencaSalarial', 130_00, 'mudança de contrato com efeito em 05/2026 (salário de']],
  ],
  ['salário que baixou', { pelaVigencia: { r: resultadoDeTeste({ salarioBase: 2400_00 }) } }, [], ['a menor']],
  ['aumento pago e depois desfeito', { lancados: lancado('diferencaSalarial', 130_00) }, [], ['a menor']],
])('%s', (_, mudancas, propostas, outras = []) => {
  expect(comparar(mudancas)).toMatchObject({
    propostas: propostas.map(([natureza, valorCentavos, motivo]) => ({
      natureza,
      valorCentavos,
      motivo: expect.stringContaining(motivo),
    })),
    outras: outras.map(rotulo => ({ rotulo: expect.stringContaining(rotulo) })),
  })
})

const complementar = (mudancas: Partial<Parameters<typeof linhaDaComplementar>[0]>) =>
  linhaDaComplementar(
    {
      competencia: '2026-05',
      pagamentoEm: '2026-06-20',
      fgtsPct: 8,
      inssPatronalPct: 28.8,
      linha: paga({ baseInssCentavos: 8400_00 }),
      propostas: [{ natureza: 'diferencaSalarial', valorCentavos: 500_00, motivo: 'dissídio' }],
      ...mudancas,
    },
    fonteDaBase(),
  )

test('o INSS da complementar para no teto, contando as férias e as complementares anteriores', () => {
  expect(complementar({}).linha).toMatchObject({ inssCentavos: 10_58, liquidoCentavos: 489_42, custoCentavos: 684_00 })
  expect(complementar({ jaComplementadoCentavos: 500_00 }).linha?.inssCentavos).toBe(0)
  const ferias = { recibos: [], inssDoMesCentavos: 0, inssRetidoCentavos: 0, baseInssCentavos: 5400_00, dias: 20 }
  expect(complementar({ linha: paga({ baseInssCentavos: 3000_00, ferias }) }).linha?.inssCentavos).toBe(10_58)
})

test('o IRRF soma a folha paga no mesmo mês e abate o que ela reteve', () => {
  const folha = { rendimentosCentavos: 8400_00, baseIrrfCentavos: 7422_49, irrfCentavos: 1132_45, origem: 'folha' }
  expect(complementar({ outrosNoMes: [folha] }).linha).toMatchObject({
    irrfCentavos: 134_60,
    irrfComo: 'IRRF de 06/2026 (mês do pagamento), somado a: folha — já retido R$ 1132,45',
  })
})

test.each([
  [{ propostas: comparar({ agora: COM_FALTA }).propostas }, 'art. 462'],
  [{ pagamentoEm: '2026-05-31' }, 'DEPOIS do mês original'],
  [{ propostas: [] }, 'Nada a pagar'],
])('não há linha complementar: %#', (mudancas, motivo) =>
  expect(complementar(mudancas)).toMatchObject({ linha: null, motivo: expect.stringContaining(motivo) }),
)

test('só se revê quem mudou depois do fechamento, da dispensa e do último acerto', () => {
  const dispensa = { em: '2026-06-12', por: '', porUid: '', motivo: '', assinatura: '' }
  const recado = (funcionarioId: string, dia: string, resto = {}) => ({
    id: funcionarioId,
    funcionarioId,
    competencia: '2026-05',
    ultimaMudancaEm: `2026-06-${dia}`,
    ...resto,
  })
  const aRever = pessoasARever({
    recados: [
      recado('antes', '01'),
      recado('dispensada', '10', { dispensa }),
      recado('voltou', '15', { dispensa }),
      recado('acertada', '10'),
    ],
    competenciaAtual: '2026-06',
    fechadoEm: () => '2026-06-02',
    ultimoLancamentoDaOrigem: (_, id) => (id === 'acertada' ? '2026-06-11' : null),
  })
  expect(aRever).toEqual([{ competencia: '2026-05', pessoas: ['voltou'] }])
})
