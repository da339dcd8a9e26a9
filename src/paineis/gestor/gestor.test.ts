/*
 * Checks the rules that need neither screen nor database: destinations, phrases, counts per
 * person, settings and job texts. Most of the inputs are damaged or borderline on purpose, to show
 * what falls back to a default, what is dropped and what is cut.
 */
import { expect, test } from 'vitest'
import { aplicarConhecimento, baseDeCargosPadrao } from './ajustes/baseDeCargos'
import { normalizarConfigDoSetor, normalizarConfigPrivada } from './ajustes/configDoGestor'
import { formatarDolares, mesDaData } from './ajustes/custos'
import { caminhoDoDestino, contarAbertasPorPessoa, dataCurta, fraseSemRotulo, resumoDasPessoas } from './cobranca'
import { REGUAS } from './reguas'

// Spaces around are trimmed; capitals, a slash, a leading hyphen, markup or 62 letters give null,
// not a repaired path.
test.each([
  ['despesas?pend=sem-anexo', '/app/despesas?pend=sem-anexo'],
  [' faturas ', '/app/faturas'],
  ['-faturas', null],
  ['../faturas', null],
  ['Faturas', null],
  ['faturas/1', null],
  ['faturas?x=<b>', null],
  ['a'.repeat(62), null],
])('o destino "%s" leva a %s', (destino, caminho) => expect(caminhoDoDestino(destino)).toBe(caminho))

// Comparing with an empty list makes a failure print the rules at fault.
test('toda régua leva a uma tela', () => expect(REGUAS.filter(({ destino }) => !caminhoDoDestino(destino))).toEqual([]))

// The label goes only at the start or right after the "Pendente desde" opening; in the middle of a
// sentence it stays.
test.each([
  ['Faturas: três vencidas', 'Faturas', 'três vencidas'],
  ['Pendente desde 12/03/2027: Faturas: três', 'Faturas', 'Pendente desde 12/03/2027: três'],
  ['Veja as Faturas: três', 'Faturas', 'Veja as Faturas: três'],
  ['Três', ' ', 'Três'],
  [null, 'Faturas', ''],
])('a frase %j não repete o rótulo "%s"', (frase, rotulo, limpa) => expect(fraseSemRotulo(frase, rotulo)).toBe(limpa))

test('conta as abertas de cada pessoa, e resume', () => {
  const de = (destinatarioUid: string, situacao: 'aberta' | 'dispensada' = 'aberta') => ({
    destinatarioUid,
    situacao,
    setor: 'dp' as const,
  })
  // Bia has 2; Ana has 1, as her dismissed one does not count; "x" has no name and comes last;
  // "eu" is excluded and the empty uid is skipped.
  const cobrancas = ['c', 'b', 'b', 'a', 'x', 'eu', ''].map(uid => de(uid)).concat(de('a', 'dispensada'))
  const nomes = new Map([
    ['a', 'Ana'],
    ['b', 'Bia'],
    ['c', 'Caio'],
  ])
  const contagem = contarAbertasPorPessoa(cobrancas, nomes, { setor: 'dp', excetoUid: 'eu' })
  expect(resumoDasPessoas(contagem)).toBe('Bia (2), Ana (1), Caio (1) e mais 1 pessoa')
  expect(resumoDasPessoas(contagem, 4)).toBe('Bia (2), Ana (1), Caio (1) e usuário removido (1)')
  expect(contarAbertasPorPessoa(cobrancas, nomes, { setor: 'financeiro' })).toEqual([])
})

test('ajustes estragados valem o padrão, e o dia que não existe não se mostra', () => {
  // An empty list is a valid choice of no days. A list with nothing usable, or a value that is no
  // list, gives the default; [3, 1, 3] comes back sorted, without the repeat.
  const dias = (valor: unknown) => normalizarConfigDoSetor({ dias: valor }, 'dp').dias
  expect([dias([]), dias([7, 8, 'x']), dias([3, 1, 3]), dias('3')]).toEqual([
    [],
    [1, 2, 3, 4, 5],
    [1, 3],
    [1, 2, 3, 4, 5],
  ])
  expect(
    normalizarConfigDoSetor({ ligado: 1, horario: '25:00', regrasDesligadas: ['dp.aso', 'financeiro.folha'] }, 'dp'),
  ).toMatchObject({ ligado: false, horario: '07:00', regrasDesligadas: ['dp.aso'] })
  expect(
    normalizarConfigPrivada({ responsaveis: { 'dp.aso': ['a'], 'dp.cat': [], outra: ['a'] } }).responsaveis,
  ).toEqual({
    'dp.aso': ['a'],
  })
  expect(dataCurta('2027-02-30')).toBe('')
  expect([formatarDolares(1234.5), formatarDolares(undefined), mesDaData('12/03/2027')]).toEqual([
    'US$ 1234,50',
    'US$ 0,00',
    '',
  ])
})

test('o texto da empresa vale onde ela escreveu; no resto, o padrão', () => {
  const [padrao] = baseDeCargosPadrao()
  // One blank and nine texts of 250 letters: the blank drops out, eight remain, each cut to 200.
  const acompanha = Array.from({ length: 10 }, (_, i) => (i ? 'x'.repeat(250) : ' '))
  const dela = aplicarConhecimento(padrao!, { missao: ' ', acompanha, grave: 'Atraso' })
  expect(dela).toMatchObject({ missao: padrao!.missao, rotina: padrao!.rotina, grave: 'Atraso', editado: true })
  expect(dela.acompanha).toEqual(Array(8).fill('x'.repeat(200)))
  // toBe asks for the very same array, not an equal copy.
  expect(aplicarConhecimento(padrao!, { acompanha: [' '] }).acompanha).toBe(padrao!.acompanha)
})
