/*
 * Checks the holiday calendar from its rules up to its data. The first tests feed small hand-made
 * definitions through Easter, transfers, start dates, naming and monthly rest days. The later ones
 * run the real catalogue for given places, first against exact dates and names, then against the
 * date-holidays library as an independent reference. A catalogue edit can therefore break the
 * later tests while the rule tests still pass.
 */
import Holidays from 'date-holidays'
import { expect, test } from 'vitest'
import { MUNICIPIOS_RJ } from '../endereco/municipiosRj'
import { CAPITAIS, UFS } from '../endereco/ufs'
import { CATALOGO_DE_FERIADOS, type FeriadoDefinido } from './catalogoDeFeriados'
import {
  calendarioDoMes,
  diaDoFeriadoNoAno,
  feriadosDoAno,
  feriadosDoLugarNoAno,
  feriadosExtrasDoLugar,
  feriadosNacionais,
  nomesDosFeriadosDoLugar,
  pascoa,
} from './feriados'

const ANOS = [2024, 2025, 2026, 2027]
const RIO = { uf: 'RJ', municipio: 'Rio de Janeiro' }

test('a Páscoa e a sexta-feira que depende dela', () => {
  // The 2038 case is 25 April, the latest date Easter can fall on, so it exercises the upper edge
  // of the calculation.
  expect([2024, 2025, 2026, 2027, 2038].map(pascoa)).toEqual([
    '2024-03-31',
    '2025-04-20',
    '2026-04-05',
    '2027-03-28',
    '2038-04-25',
  ])
  expect(feriadosNacionais(2025).get('2025-04-18')).toBe('Sexta-Feira Santa')
})

/**
 * Reduces each placed holiday to its final day and the day it was moved from; undefined in second
 * place means it stayed where it was.
 */
const colocar = (definicoes: FeriadoDefinido[], ano: number) =>
  feriadosDoLugarNoAno(definicoes, ano).map(({ dia, transferidoDe }) => [dia, transferidoDe])

// The last case shows the fallback: Tuesday 12 November would move to Friday the 15th, but that is
// a national holiday, so it lands on Thursday the 14th. The const assertion keeps each mover value
// a literal type, which FeriadoDefinido needs.
test.each([
  ['quarta vai para o domingo', 'domingo-seguinte', '2024-08-14', ['2024-08-18', '2024-08-14']],
  ['sábado fica para o domingo', 'domingo-seguinte', '2024-08-17', ['2024-08-17', undefined]],
  ['terça vai para a sexta', 'sexta-da-semana', '2024-01-23', ['2024-01-26', '2024-01-23']],
  ['segunda fica para a sexta', 'sexta-da-semana', '2024-01-22', ['2024-01-22', undefined]],
  ['terça vai para a quinta, com a sexta nacional', 'sexta-da-semana', '2024-11-12', ['2024-11-14', '2024-11-12']],
] as const)('%s', (_, mover, dia, esperado) => expect(colocar([{ dia, mover, uf: 'AC' }], 2024)).toEqual([esperado]))

test('a folga que um feriado toma empurra a do outro do mesmo estado, e só dele', () => {
  const quinta: FeriadoDefinido = { dia: '2024-01-25', mover: 'sexta-da-semana', uf: 'AC' }
  const terca: FeriadoDefinido = { dia: '2024-01-23', mover: 'sexta-da-semana', uf: 'AC' }
  // The Tuesday holiday is listed second yet takes Friday the 26th first. The Thursday one then
  // finds that Friday occupied and steps back to the 25th, its own day, so it carries no transfer
  // mark.
  expect(colocar([quinta, terca], 2024)).toEqual([
    ['2024-01-26', '2024-01-23'],
    ['2024-01-25', undefined],
  ])
  // Same Friday, but held by a holiday of another state: it does not block the move, so days are
  // taken per state.
  expect(colocar([{ dia: '2024-01-26', uf: 'AM' }, terca], 2024)[1]).toEqual(['2024-01-26', '2024-01-23'])
})

test('um feriado só conta a partir da lei que o criou', () => {
  // The start date is compared with the holiday's day in the year asked for, so the same
  // definition yields nothing for 2024 and one entry for 2025.
  expect(colocar([{ dia: '05-02', desde: '2025-01-01' }], 2024)).toEqual([])
  expect(colocar([{ dia: '05-02', desde: '2025-01-01' }], 2025)).toHaveLength(1)
  expect(diaDoFeriadoNoAno('02-29', 2025)).toBeNull()
  // Easter 2024 is 31 March, and 60 days later is 30 May.
  expect(diaDoFeriadoNoAno('pascoa+60', 2024)).toBe('2024-05-30')
})

test('os nomes dizem de quem é o feriado e de que dia ele veio', () => {
  // Lower-case state and city still match the catalogue, and the name keeps the original day, 23
  // January, although the entry sits on the 26th.
  expect(nomesDosFeriadosDoLugar(2024, { uf: 'ac', municipio: 'rio branco' }, []).get('2024-01-26')).toBe(
    'Dia do Evangélico (estadual, transferido de 23/01)',
  )
  // One case per rule: an entry without a name gets a generic one, an entry on a day already in
  // the catalogue does not replace its name, and an entry for another city is ignored.
  const doCliente = [
    { dia: '06-13', uf: 'RJ', municipio: 'rio de janeiro' },
    { dia: '04-23', nome: 'Já é feriado' },
    { dia: '06-14', nome: 'De Niterói', uf: 'RJ', municipio: 'Niterói' },
  ]
  const nomes = nomesDosFeriadosDoLugar(2024, RIO, doCliente)
  expect(nomes.get('2024-06-13')).toBe('Feriado local')
  expect(nomes.get('2024-04-23')).toBe('São Jorge (estadual)')
  expect(nomes.has('2024-06-14')).toBe(false)
})

test('entre os dias extras, o feriado de outro lugar não vale aqui', () => {
  const extras = [' 2024-07-09 ', '2024-06-14', '2025-07-09', '']
  const locais = [{ dia: '06-14', uf: 'RJ', municipio: 'Niterói' }]
  // Asked for 2024 in Rio, 9 July and 14 June drop out as holidays of other places. The 2025 date
  // stays because it lies outside the year being checked.
  expect(feriadosExtrasDoLugar(2024, extras, RIO, locais)).toEqual(['2025-07-09'])
  // With no place given there is nothing to compare against, so only trimming and the removal of
  // blanks apply.
  expect(feriadosExtrasDoLugar(2024, extras, null, locais)).toEqual(['2024-07-09', '2024-06-14', '2025-07-09'])
})

test('o repouso do mês soma domingos e feriados sem contar duas vezes o feriado de domingo', () => {
  // Junho de 2024 tem cinco domingos.
  expect(calendarioDoMes('2024-06', { feriadosExtras: ['2024-06-09'] })).toMatchObject({
    domingos: 5,
    diasDeRepouso: 5,
  })
  // 10 June is a Monday, so it adds a sixth rest day; the 9th above is a Sunday already counted.
  expect(calendarioDoMes('2024-06', { feriadosExtras: ['2024-06-10'] })).toMatchObject({
    domingos: 5,
    diasDeRepouso: 6,
  })
  // An impossible month gives zeros here, whereas proximaCompetencia throws for the same text.
  expect(calendarioDoMes('2024-13')).toMatchObject({ domingos: 0, diasDeRepouso: 0 })
})

test('o calendário do Rio em 2025, dia por dia', () => {
  // Equality on the whole list also catches a surplus holiday. Carnival Tuesday, 4 March, is in;
  // the Monday before it and Corpus Christi, 19 June, are not. Sorting keeps the map's insertion
  // order out of the comparison.
  expect([...feriadosDoAno(2025, { local: RIO }).keys()].sort()).toEqual([
    '2025-01-01',
    '2025-01-20',
    '2025-03-04',
    '2025-04-18',
    '2025-04-21',
    '2025-04-23',
    '2025-05-01',
    '2025-09-07',
    '2025-10-12',
    '2025-11-02',
    '2025-11-15',
    '2025-11-20',
    '2025-12-25',
  ])
})

test('o catálogo cobre todas as capitais e todos os municípios do Rio', () => {
  // State and city are joined into one exact key, so a state-wide entry cannot stand in for its
  // capital and spelling must match the lists.
  const lugares = new Set(CATALOGO_DE_FERIADOS.map(f => `${f.uf} ${f.municipio}`))
  for (const uf of UFS) expect(lugares).toContain(`${uf} ${CAPITAIS[uf]}`)
  for (const municipio of Object.values(MUNICIPIOS_RJ)) expect(lugares).toContain(`RJ ${municipio}`)
})

// An undefined name expects the day to be absent. Pairs such as Tocantins in 2024 and 2025 fix
// both sides of a law's start.
test.each([
  ['Niterói antes da lei', 'RJ', 'Niterói', '2025-06-19', undefined],
  ['Niterói', 'RJ', 'Niterói', '2027-05-27', 'Corpus Christi (estadual)'],
  ['uma cidade do Maranhão com a lei suspensa', 'MA', 'Caxias', '2023-06-08', undefined],
  ['uma cidade do Maranhão', 'MA', 'Caxias', '2024-05-30', 'Corpus Christi (estadual)'],
  ['Fortaleza', 'CE', 'Fortaleza', '2026-06-04', 'Corpus Christi (municipal)'],
  ['Maceió', 'AL', 'Maceió', '2026-06-04', 'Corpus Christi (municipal)'],
  ['Florianópolis', 'SC', 'Florianópolis', '2026-06-04', 'Corpus Christi (municipal)'],
  ['Campinas, que a lei da capital não alcança', 'SP', 'Campinas', '2026-06-04', undefined],
  ['Tocantins antes da lei', 'TO', 'Gurupi', '2024-08-15', undefined],
  ['Tocantins', 'TO', 'Gurupi', '2025-08-15', 'Senhor do Bonfim (estadual)'],
  ['Tocantins, com o decreto do ano por conferir', 'TO', 'Gurupi', '2026-03-18', undefined],
  ['Amapá', 'AP', 'Santana', '2026-05-15', 'Dia de Cabralzinho (estadual)'],
  ['Amapá, com a lei derrubada', 'AP', 'Santana', '2026-07-25', undefined],
  ['Rondônia, com a lei derrubada', 'RO', 'Ji-Paraná', '2026-06-18', undefined],
])('%s: %s %s em %s', (_, uf, municipio, dia, nome) =>
  expect(feriadosDoAno(Number(dia.slice(0, 4)), { local: { uf, municipio } }).get(dia)).toBe(nome),
)

// A biblioteca de conferência ainda não traz estas mudanças: PR tirou o 19/12 em 2014; PE fixou o 6/3 em 2017; o Dia do
// Evangélico do Acre é 23/1, e os feriados acreanos do meio da semana passam para a sexta; RO já não tem o 18/6; PB e o 18/3 de
// TO esperam confirmação.
const CONFERIDOS_A_MAO = ['AC', 'PB', 'PE', 'PR', 'RO', 'TO']
const LUGARES: [string, string][] = [
  ...UFS.filter(uf => !CONFERIDOS_A_MAO.includes(uf)).map((uf): [string, string] => [uf, '']),
  ['GO', 'GOIANIA'],
  ['MG', 'BH'],
  ['RJ', 'RJ'],
  ['SP', 'SP'],
]

test.each(LUGARES)('nada falta no calendário de %s %s', (uf, cidade) => {
  const referencia = new Holidays('BR', uf, cidade)
  // The library takes its own city code, while our calendar takes the full name from CAPITAIS, so
  // a pair in LUGARES can only name a state capital.
  const municipio = cidade && CAPITAIS[uf as keyof typeof CAPITAIS]
  for (const ano of ANOS) {
    const nossos = feriadosDoAno(ano, { local: { uf, municipio } })
    // Dia de eleição é sempre domingo e não entra no calendário de trabalho.
    const deles = referencia.getHolidays(ano, 'pt').filter(h => h.type === 'public' && h.name !== 'Dia de Eleição')
    // One-way check: it lists the library's days that ours lacks, so extra local days pass. The
    // cut to ten characters drops the time the library appends to its dates.
    expect(deles.map(h => h.date.slice(0, 10)).filter(dia => !nossos.has(dia))).toEqual([])
  }
})
