/*
 * Checks the AFD text files in both directions: what is generated, column by column, and what is
 * read back from two layouts. It also covers the reasons for refusing a line and a large file that
 * must not block the page.
 */
import { expect, test } from 'vitest'
import { conteudoDoAfd, gerarArquivosAfd } from './arquivosAfd'
import { lerAfd } from './lerAfd'

const PESSOAS = new Map([['ana', { pis: '123.45678.90-0' }]])
/**
 * The line break must become two spaces, and the letters of the CNPJ must survive the removal of
 * punctuation.
 */
const EMPRESA = { nome: 'Alfa\r\nSegurança', cnpj: '12.ABC.345/01DE-35' }
const MARCO = ['2026-03-01', '2026-03-31'] as const
/**
 * 01:05 UTC on the 11th is 22:05 on the 10th in the local time zone, which is what the generated
 * lines must show, without seconds.
 */
const batida = (nsr: number | undefined, dispositivoId: string, funcionarioId = 'ana') => ({
  nsr,
  dispositivoId,
  funcionarioId,
  data: '2026-03-11T01:05:59.000Z',
})

test('um arquivo por aparelho, na ordem do NSR, só com as batidas numeradas', () => {
  // An NSR of 0 still counts as numbered, a blank device falls under `sem-aparelho`, and the
  // record without an NSR produces no file.
  const batidas = [batida(10, 'z /1'), batida(0, ' '), batida(9, 'z /1', 'sem-pis'), batida(undefined, 'outro')]
  const arquivos = gerarArquivosAfd(batidas, PESSOAS, EMPRESA, ...MARCO)
  expect(arquivos.map(({ nomeArquivo, marcacoes }) => [nomeArquivo, marcacoes])).toEqual([
    ['AFD_12ABC34501DE35_sem-aparelho_01032026-31032026.txt', 1],
    ['AFD_12ABC34501DE35_z1_01032026-31032026.txt', 2],
  ])
  // Record 9 comes before 10 although it was given later, and a person missing from the register
  // gets twelve zeros as PIS. The name takes 150 columns: 15 used and 135 blank.
  expect(arquivos[1]!.conteudo.split('\r\n')).toEqual([
    expect.stringMatching(/^0{9}1112ABC34501DE350{12}Alfa {2}Segurança {135}0103202631032026\d{14}$/),
    '0000000093100320262205000000000000',
    '0000000103100320262205012345678900',
    '9999999999000000002',
  ])
})

test.each([
  [{}, `${'0'.repeat(26)}EMPREGADOR `],
  [{ nome: 'x'.repeat(160), cnpj: '191' }, `00000000000191${'0'.repeat(12)}${'x'.repeat(150)}0103`],
])('o cabeçalho de %j tem a largura de sempre', (empresa, meio) => {
  const [cabecalho] = conteudoDoAfd([], PESSOAS, empresa, ...MARCO).split('\r\n')
  // 11 + 14 + 12 + 150 + 3 × 8 + 6 = 217, whether the name is missing or too long.
  expect(cabecalho).toHaveLength(217)
  expect(cabecalho).toContain(`00000000011${meio}`)
})

test('o que se escreve se lê de volta', async () => {
  // The byte order mark must not spoil the first line. The two ignored lines are the header and
  // the trailer, and the time returns without its 59 seconds.
  expect(await lerAfd(`\uFEFF${conteudoDoAfd([batida(1, 'a')], PESSOAS, EMPRESA, ...MARCO)}`)).toMatchObject({
    batidas: [{ linha: 2, chaves: [{ tipo: 'pis', valor: '12345678900' }], ms: Date.parse('2026-03-11T01:05Z') }],
    recusadas: [],
    ignoradas: 2,
    leiaute: '1510',
    empregador: '12ABC34501DE35',
  })
})

test('os dois leiautes num arquivo só, com os nomes dos cadastros', async () => {
  const leitura = await lerAfd(
    [
      '0000000015100320260700I012345678900Ana Lúcia',
      '00000000252026-03-10T07:00:00-0300I052998224725Bento',
      '',
      '00000000372026-03-10T08:00:30-0400052998224725ABCD',
      '0000000043100320260800012345678900',
    ].join('\n'),
  )
  expect([...leitura.nomes]).toEqual([
    ['12345678900', 'Ana Lúcia'],
    ['52998224725', 'Bento'],
  ])
  expect(leitura.leiaute).toBe('misto')
  // The blank line counts towards `linha`, hence 4, and the time uses the offset written in the
  // line itself: 08:00:30 at -04:00 is 12:00:30 UTC.
  expect(leitura.batidas[0]).toEqual({
    linha: 4,
    chaves: [{ tipo: 'cpf', valor: '52998224725' }],
    ms: Date.parse('2026-03-10T12:00:30Z'),
    nsr: 3,
  })
})

// The twelve-digit field holds a 9 or an 8 followed by the CPF. The second example ends in 9, and
// the CPF must still come out ending in 5.
test.each(['952998224725', '852998224729'])('quem não tem PIS vem pelo CPF: %s', async pessoa => {
  const { batidas, nomes } = await lerAfd(`0000000015100320260700I${pessoa}Bento\n0000000023100320260800${pessoa}`)
  expect(batidas).toMatchObject([{ chaves: [{ tipo: 'cpf', valor: '52998224725' }] }])
  expect(nomes.get('52998224725')).toBe('Bento')
})

test.each([
  ['12345', 'não começa com o número sequencial'],
  ['0000000013310220260800012345678900', 'data/hora "310220260800" não existe'],
  ['00000000132026-03-10T24:00:00-0300052998224725', 'data/hora "2026-03-10T24:00:00-0300" não existe'],
  ['0000000013100320260800000000000000', 'PIS do empregado ilegível'],
  ['00000000132026-03-10T08:00:00-03000529982x4725', 'CPF do empregado ilegível'],
  ['0000000017100320260800012345678900', 'marcação num formato que não é'],
])('a linha %s é recusada', async (trecho, motivo) => {
  // The refused text is returned without the trailing spaces and line break.
  expect(await lerAfd(`${trecho}  \r\n`)).toMatchObject({
    batidas: [],
    recusadas: [{ linha: 1, trecho, motivo: expect.stringContaining(motivo) }],
  })
})

test('o mês de milhares de pessoas lê-se sem parar a página', async () => {
  let outros = 0
  // The timer can only fire if the reading gives control back along the way, so more than two
  // ticks show that it pauses between stretches.
  const pulso = setInterval(() => outros++)
  await lerAfd('0000000013100320260800012345678900\n'.repeat(50_000))
  clearInterval(pulso)
  expect(outros).toBeGreaterThan(2)
})
