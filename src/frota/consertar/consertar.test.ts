/*
 * Checks the pure rules of maintenance with a fixed clock and one car at 50,000 km, without a
 * server. Records are mostly passed through normalizarManutencao, so the cases state just the
 * fields that matter and the rest take their defaults. Error lists are compared whole, which also
 * fixes the order of the messages.
 */
import { expect, test } from 'vitest'
import { lerVeiculo } from '../regras/veiculo'
import {
  type AvisoDeDefeito,
  avisoEmBranco,
  conclusaoDaManutencao,
  diasParado,
  errosDaManutencao,
  type FormularioDeManutencao,
  feitoDaBaixa,
  montarAvisoDeDefeito,
  montarManutencao,
  normalizarManutencao,
  resumoDasManutencoes,
  validarConclusaoDaManutencao,
} from './manutencao'

const ANA = { uid: 'ana', nome: 'Ana' }
const AGORA = '2026-06-10T15:00:00Z'
const carro = lerVeiculo({ placa: 'ABC1D23', kmAtual: 50_000, kmAtualEm: '2026-06-10T10:00:00Z' }, 'c')

test.each([
  [false, 'aberta'],
  [true, 'aviso'],
])('o aviso de quem diz que o carro pode rodar (%s) nasce "%s"', (podeRodar, status) => {
  // Spreading the text gives seven one-character paths; the limit of six drops '7'.
  const aviso: AvisoDeDefeito = { ...avisoEmBranco(carro), categoria: 'freios', podeRodar, fotos: [...'1234567'] }
  const registro = montarAvisoDeDefeito(aviso, ANA, AGORA)
  expect(registro).toMatchObject({ status, podeRodar, categoriaNome: 'Freios', fotos: [...'123456'] })
  // Reading back what was built must change nothing, so the limits used for writing and for
  // reading have to agree.
  expect(normalizarManutencao(registro, 'm')).toMatchObject(registro)
})

test('a baixa diz o que foi feito, e o km da saída cabe no tempo da oficina', () => {
  const conferir = (dados: object) =>
    validarConclusaoDaManutencao({ servico: 'Pastilhas', custoCentavos: null, kmSaida: null, ...dados }, 50_000, {
      entradaEm: '2026-06-09T15:00:00Z',
      agoraIso: AGORA,
    })
  expect(conferir({})).toEqual([])
  // Three independent failures: ' a ' trims to one character, 12.5 is not a whole number of cents,
  // and 49,000 is below the 50,000 at entry.
  expect(conferir({ servico: ' a ', custoCentavos: 12.5, kmSaida: 49_000 })).toEqual([
    'Escreva o que foi feito no carro.',
    'O valor está errado.',
    'O km da saída (49.000) está menor que o da entrada (50.000).',
  ])
  // The car entered 24 hours before AGORA. 500,000 − 50,000 gives 450,000 km, far over the limit
  // of 1,000, and dropping one digit gives the suggested 50,000.
  expect(conferir({ kmSaida: 500_000 })).toEqual([
    'O km da saída (500.000) está 450.000 km acima do da entrada (50.000) — mais que o limite de 1.000 km para o tempo na oficina. Será 50.000 km (um algarismo a mais)? Confira o painel.',
  ])
  // The builder does not throw on bad numbers: 12.5 cents and −1 km are both stored as null.
  expect(
    conclusaoDaManutencao({ servico: 'x', custoCentavos: 12.5, kmSaida: -1, oficina: '' }, ANA, AGORA),
  ).toMatchObject({ custoCentavos: null, kmSaida: null, status: 'concluida', concluidaPorNome: 'Ana' })
})

test('a manutenção que a frota abre entra na oficina, ou já saiu dela', () => {
  // With em empty the entry counts as AGORA. The 500,000 km are measured against the car's own
  // 50,000, and 'outro' makes the description compulsory.
  const form: FormularioDeManutencao = {
    veiculoId: 'c',
    placa: 'ABC1D23',
    categoria: 'outro',
    descricao: '',
    km: 500_000,
    em: '',
    preventiva: true,
    jaConcluida: true,
    servico: '',
    custoCentavos: 100,
    kmSaida: null,
    oficina: 'Sol',
  }
  expect(Object.values(errosDaManutencao(form, { veiculo: carro, agoraIso: AGORA })).filter(Boolean)).toEqual([
    expect.stringContaining('você escreveu 500.000'),
    'Escreva o que é a manutenção.',
    'Escreva o que foi feito no carro.',
  ])
  // Entry and completion share one moment here, because a job already finished has no separate
  // exit time in the form.
  expect(montarManutencao(form, ANA, AGORA)).toMatchObject({ status: 'concluida', concluidaEm: AGORA, abertaEm: AGORA })
  expect(montarManutencao({ ...form, jaConcluida: false }, ANA, AGORA)).toMatchObject({
    status: 'aberta',
    oficina: 'Sol',
  })
})

test('a baixa de uma manutenção não liberta o carro que tem outra', () => {
  const dele = (id: string, status: string, veiculoId = 'c') => normalizarManutencao({ veiculoId, status }, id)
  const [freios, pneus] = [dele('freios', 'aberta'), dele('pneus', 'aberta')]
  // None of the other three holds this car: one is just a notice, one is finished and one belongs
  // to car 'd'.
  const sozinha = [freios, dele('farol', 'aviso'), dele('motor', 'concluida'), dele('outro', 'aberta', 'd')]
  expect(feitoDaBaixa(freios, sozinha)).toBe('Baixa dada — o carro está liberado.')
  expect(feitoDaBaixa(freios, [...sozinha, pneus])).toBe(
    'Baixa dada — o carro continua bloqueado: tem outra manutenção aberta.',
  )
})

test.each([
  // Avisado, rodou até ao dia em que se consertou.
  [{ podeRodar: true }, null],
  [{ podeRodar: true, enviadaEm: '2026-06-09T12:00:00Z' }, 1],
  [{ podeRodar: false }, 9],
  [{ podeRodar: null }, 9],
])('os dias em que o carro esteve parado: %j', (dados, dias) => {
  // From 1 June to 10 June at noon is 9 days. With enviadaEm on 9 June the count starts there and
  // gives 1; a car that could run and was not sent gives null.
  const concluida = { status: 'concluida', abertaEm: '2026-06-01T12:00:00Z', concluidaEm: '2026-06-10T12:00:00Z' }
  expect(diasParado(normalizarManutencao({ ...concluida, ...dados }, 'm'), AGORA)).toBe(dias)
})

test('o resumo não conta o que se cancelou', () => {
  const registro = (dados: object, i: number) => normalizarManutencao(dados, `m${i}`)
  const cancelada = { status: 'cancelada', custoCentavos: 500 }
  expect(resumoDasManutencoes([registro(cancelada, 0)], '2026-06-10')).toEqual({
    total: 0,
    concluidas: 0,
    abertas: 0,
    avisos: 0,
    preventivas: 0,
    custoCentavos: 0,
    semCusto: 0,
    diasParado: 0,
    porCategoria: [],
    ultimaConcluida: null,
  })
  const pronta = { status: 'concluida', abertaEm: '2026-06-01T12:00:00Z', concluidaEm: '2026-06-02T18:00:00Z' }
  // The position in the list becomes the id, so these are m0 to m4.
  const todas = [
    cancelada,
    { ...pronta, custoCentavos: 300, categoria: 'pneus', preventiva: true },
    { ...pronta, concluidaEm: '2026-06-03T12:00:00Z' },
    { status: 'aberta', abertaEm: '2026-06-09T15:00:00Z' },
    { status: 'aviso', preventiva: true },
  ].map(registro)
  // The total is m1, m2 and m3. Their days are 1.25 rounded to 1.3, then 2 and 1, which makes 4.3.
  // The preventive notice m4 stays out of preventivas, and m2 is the one finished without a cost.
  expect(resumoDasManutencoes(todas, AGORA)).toMatchObject({
    total: 3,
    concluidas: 2,
    abertas: 1,
    avisos: 1,
    preventivas: 1,
    custoCentavos: 300,
    semCusto: 1,
    diasParado: 4.3,
    porCategoria: [
      { id: 'outro', quantas: 2 },
      { id: 'pneus', quantas: 1 },
    ],
    ultimaConcluida: { id: 'm2' },
  })
})
