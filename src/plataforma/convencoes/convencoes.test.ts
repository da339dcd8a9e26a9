/*
 * Exercises the life of a convention: reading the extract into a form, checking it, turning it
 * into a record, saving it and deciding which one is in force or needs attention. The reading
 * tests start from the lines in `EXTRATO` and replace pieces of them, while the others start from
 * the record `guardada`. Most call plain functions; the saving test opens a test server and signs
 * in first, because it checks what two people editing the same record leave in the database.
 */
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import { convencoesVigentes } from '@/cadastro/cargos/salariosDosCargos'
import { criarConta } from '@/contador/paraTestes'
import { bibliotecaDasEmpresas } from '@/convencoes/sindicatos/cadastros'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { limparDocumento } from '@/data/texto/documento'
import { convencoesEmAtencao } from './convencoesEmAtencao'
import {
  diasSemConvencao,
  errosDaConvencao,
  fimDaAnterior,
  formularioDaConvencao,
  formularioVazio,
  registroDoFormulario,
} from './formulario'
import { lerExtrato } from './lerExtrato'
import { EXTRATO } from './paraTestes'
import { salvarConvencao } from './salvarConvencao'

test('o extrato do registro vira um formulário por conferir', () => {
  // `pisos` is taken out to be compared further down by function and value alone.
  const { pisos, ...lido } = lerExtrato(EXTRATO)!
  // Amounts are in cents, with the last underscore marking them off: `2_100_50` is R$ 2.100,50.
  // The empty `naoLido` matters as much as the values, since it says that nothing was left for the
  // person to fill in.
  expect(lido).toMatchObject({
    nome: 'CCT Vigilância patrimonial RN 2026/2027',
    uf: 'RN',
    municipios: 'Acari, Açu, Natal',
    categoria: 'vigilancia',
    tipo: 'cct',
    sindicatoLaboral: 'SINDICATO DOS VIGILANTES DO RIO GRANDE DO NORTE',
    sindicatoPatronalCnpj: '11444777000161',
    registroMediador: 'RN000123/2026',
    situacaoRegistro: 'registrada',
    vigenteDe: '2026-03-01',
    vigenteAte: '2027-02-28',
    dataBaseMes: '03',
    tabelaDeFuncoes: [
      { nome: 'VIGILANTE', centavos: 2_100_50, complemento: '+ 30% de periculosidade' },
      { nome: 'VIGILANTE LÍDER', centavos: 2_310_00 },
    ],
    reajustePct: '5,5',
    alimentacao: { centavosPorDia: 32_00, descontoPct: '10' },
    noturno: { percentual: '20' },
    naoLido: [],
  })
  expect(pisos.map(({ funcao, centavos }) => [funcao, centavos])).toEqual([
    ['vigilante', 2_100_50],
    ['vigilanteLider', 2_310_00],
  ])
})

test('um piso escrito sem o ponto dos milhares também se lê', () => {
  const semPonto = EXTRATO.map(linha => linha.replace('2.100,50', '2100,50'))
  expect(lerExtrato(semPonto)!.tabelaDeFuncoes[0]).toMatchObject({ nome: 'VIGILANTE', centavos: 2_100_50 })
})

test('sem o número do registro, está só assinada; sem a tabela também, não é um extrato', () => {
  const semRegistro = EXTRATO.filter(linha => !linha.includes('REGISTRO NO MTE'))
  // With the registration line removed, the number falls back to the other one in the text,
  // starting with MR, and the situation drops to signed.
  expect(lerExtrato(semRegistro)).toMatchObject({ situacaoRegistro: 'assinada', registroMediador: 'MR012345/2026' })
  // A price under a heading that says VALOR is not enough to make a document an extract.
  expect(lerExtrato(['Boleto', 'VALOR R$ 2.100,00'])).toBeNull()
})

test('o sindicato dos empregados em empresas é o dos trabalhadores, também no acordo de uma empresa', () => {
  // Each key is a piece of the original text and each value what takes its place. The amount
  // written out in words, ending in a semicolon, tests what may follow a price.
  const trocas = {
    'DOS VIGILANTES DO': 'DOS EMPREGADOS EM EMPRESAS DE VIGILANCIA DO',
    'R$ 2.310,00': 'R$ 2.310,00 (dois mil trezentos e dez reais);',
  }
  // Applies the shared replacements and those of the case to each line, one after the other.
  const com = (outras: object) =>
    lerExtrato(
      EXTRATO.map(linha => Object.entries({ ...trocas, ...outras }).reduce((l, [a, b]) => l.replace(a, b), linha)),
    )
  const sindicatoLaboral = 'SINDICATO DOS EMPREGADOS EM EMPRESAS DE VIGILANCIA DO RIO GRANDE DO NORTE'
  expect(com({})).toMatchObject({ sindicatoLaboral, sindicatoPatronalCnpj: '11444777000161' })
  // `toEqual` rather than `toMatchObject`: it would fail if the words after the price had been
  // kept as a `complemento`.
  expect(com({})!.tabelaDeFuncoes[1]).toEqual({ nome: 'VIGILANTE LÍDER', centavos: 2_310_00 })
  // Turns the convention into an agreement signed by a company. The CNPJ that belonged to the
  // employers' union must then come out as the company's.
  const daEmpresa = { 'CONVENÇÃO COLETIVA': 'ACORDO COLETIVO', 'SINDICATO DAS EMPRESAS DE': 'ALFA' }
  expect(com(daEmpresa)).toMatchObject({ tipo: 'act', sindicatoLaboral, empresaCnpj: '11444777000161' })
})

/**
 * This name and the next must match the text in `EXTRATO` letter by letter; otherwise the
 * replacement does nothing and the test reads the original unions.
 */
const LABORAL = 'SINDICATO DOS VIGILANTES DO RIO GRANDE DO NORTE'
const PATRONAL = 'SINDICATO DAS EMPRESAS DE SEGURANÇA PRIVADA DO ESTADO'
/**
 * Replacements run in sequence on the same line, each on the result of the one before, so a new
 * text must not contain a later key.
 */
const extratoCom = (trocas: Record<string, string>) =>
  lerExtrato(EXTRATO.map(linha => Object.entries(trocas).reduce((l, [a, b]) => l.replace(a, b), linha)))!

// The pairs are chosen so that no single word decides. "EMP" and "EMPR" appear on both sides, the
// employers' name may contain "TRABALHO" or "VIGILANTES", and the last one does not mention
// companies at all.
test.each([
  ['SIND DOS EMPREG DE EMPR DE SEGURANCA E VIG DO EST RJ', 'SIND DAS EMPR DE ASSEIO, CONSERVACAO E SERVICOS/PE'],
  ['SIND EMP EM EMP DE ASSEIO, CONSERVACAO/PE', 'SINDICATO DE EMP DE SEG PRIVADA DO EST'],
  ['SIND TRAB EMP ASSEIO E CONSERVACAO', 'SIND EMPRESAS DE COLOCACAO DE MAO DE OBRA E DE TRABALHO TEMPORARIO'],
  ['SINDICATO DOS BOMBEIROS CIVIS/SP', 'SINDICATO DAS EMPRESAS DE FORMACAO DE VIGILANTES'],
  ['SINDICATO DOS PORTEIROS, VIGIAS E ZELADORES', 'SINDICATO PATRONAL DO COMERCIO'],
])('o sindicato dos trabalhadores é %s, venha antes ou depois, com o nome inteiro', (laboral, patronal) => {
  // The same two names in both positions, so that order cannot be what tells them apart.
  const lidos = [
    extratoCom({ [LABORAL]: laboral, [PATRONAL]: patronal }),
    extratoCom({ [LABORAL]: patronal, [PATRONAL]: laboral }),
  ]
  // Only the names trade places; each CNPJ stays where it was in the text. That is why the
  // employers' CNPJ differs between the two readings.
  expect(lidos.map(lido => [lido.sindicatoLaboral, lido.sindicatoPatronalCnpj])).toEqual([
    [laboral, '11444777000161'],
    [laboral, '11222333000181'],
  ])
})

/**
 * Must be the exact sentence in `EXTRATO`, since it is used as the key to replace.
 */
const NOTURNO = 'O adicional noturno será de 20% sobre a hora normal.'
// The form proposes 22:00 to 05:00 in all four cases. A clause that departs from the usual rule,
// with an hour of 60 minutes or an end at 7h, is also copied to the observations so that the
// difference is not lost; one that agrees with it is not.
test.each([
  ['O adicional noturno será de 20%. A hora noturna terá 60 (sessenta) minutos.', true],
  ['O trabalho das 22h às 7h terá adicional de 20%.', true],
  ['Adicional de 20% das 22:00 às 05:00 horas, com a hora de 52 minutos e 30 segundos.', false],
  ['Adicional de 20% das 22 (vinte e duas) horas de um dia às 5 (cinco) do seguinte.', false],
])('a cláusula do trabalho noturno "%s" vai às observações: %s', (clausula, vai) => {
  expect(extratoCom({ [NOTURNO]: clausula })).toMatchObject({
    noturno: { percentual: '20', inicio: '22:00', fim: '05:00' },
    observacoes: vai ? [clausula] : [],
  })
})

// The form holds a value per day, so a monthly amount must not be put there. It is left blank and
// listed as unread, and when both appear in one clause the daily one is taken.
test.each([
  ['vale de R$ 32,00 por dia trabalhado, entregue no começo do mês', 32_00],
  ['vale de R$ 150,00 por mês', null],
  ['vale mensal de R$ 150,00', null],
  ['vale de R$ 32,00 por dia e cesta de R$ 150,00 por mês', 32_00],
])('só se propõe por dia a alimentação que se dá por dia: %s', (vale, centavosPorDia) => {
  const { alimentacao, naoLido } = extratoCom({ 'vale de R$ 32,00 por dia trabalhado': vale })
  expect([alimentacao?.centavosPorDia ?? null, naoLido]).toEqual([
    centavosPorDia,
    centavosPorDia ? [] : ['a alimentação'],
  ])
})

test('o piso dito no meio de uma frase não é um cargo', () => {
  // This sentence has the words for a wage floor and a price, and stands just before the table.
  // Taken for a row, it would add a third function to the two expected.
  const frase = 'O piso salarial da categoria é fixado na quantia de R$ 994,72'
  expect(
    extratoCom({ 'Ficam assegurados os pisos seguintes:': frase }).tabelaDeFuncoes.map(({ nome }) => nome),
  ).toEqual(['VIGILANTE', 'VIGILANTE LÍDER'])
})

/**
 * Starting point for the tests below, which copy it with a few fields changed. It runs from
 * 2026-03-01 to 2027-02-28, and the day counts further down depend on those dates.
 */
const guardada: ConvencaoDaBiblioteca = {
  id: 'RJ-vigilancia',
  nome: 'CCT',
  uf: 'RJ',
  categoria: 'vigilancia',
  tipo: 'cct',
  vigenteDe: '2026-03-01',
  vigenteAte: '2027-02-28',
  pisos: [{ funcao: 'vigilante', centavos: 210_050, aPartirDe: '2026-03-01' }],
  escala12x36: { divisorHora: 192, feriado: 'como-feriado' },
  registroMediador: 'RJ000001/2026',
}

test('a vigência nova guarda os valores e larga as datas e o registro; a correção devolve o que leu', () => {
  const corrigida = registroDoFormulario(formularioDaConvencao(guardada, false))
  // The id is left out of the comparison, which checks that opening for correction and converting
  // back without edits preserves the other fields.
  const { id: _, ...campos } = guardada
  expect(corrigida).toMatchObject(campos)
  const nova = formularioDaConvencao(guardada, true)
  expect(nova).toMatchObject({ id: '', vigenteDe: '', registroMediador: '', situacaoRegistro: 'assinada' })
  // A new validity opens without a start date on purpose, so it cannot be saved before someone
  // fills it in.
  expect(errosDaConvencao(nova).vigenteDe).toContain('obrigatória')
  expect(registroDoFormulario(nova)).toMatchObject({
    pisos: [{ funcao: 'vigilante', centavos: 210_050 }],
    escala12x36: guardada.escala12x36,
  })
})

test('a vigência nova põe fim à anterior que não o tinha, e quem corrige não apaga o piso do colega', async () => {
  const servidor = await abrirServidorDosTestes()
  const { email, senha } = await criarConta(servidor, 'equipe@plataforma.example', { equipe: true })
  const { nuvem } = new PaginaDeTeste(servidor.endereco, { privada: true })
  // Registered before signing in, so the connection is closed even if a later step fails.
  onTestFinished(() => nuvem.fechar())
  await nuvem.autenticacao.entrar(email, senha)
  // `salvarConvencao` takes no connection as an argument, so the signed-in one has to be set
  // before the first save.
  usarNuvem(nuvem)

  // The previous validity has no end date, the case in which the new one has to supply it. The id
  // is separated because it goes in the path of the document.
  const { id, ...semFim } = { ...guardada, vigenteAte: null }
  await servidor.banco.gravar(`convencoes/${id}`, semFim)
  const nova = { ...formularioDaConvencao({ id, ...semFim }, true), vigenteDe: '2027-01-01' }
  // Starting on the same day as the previous one would leave that one no day in force, so it is
  // refused, with the date in the message.
  expect(errosDaConvencao({ ...nova, vigenteDe: '2026-03-01' }).encerra).toContain('01/03/2026')
  await salvarConvencao(nova, nova, null)
  const guardadas = await servidor.banco.buscar<ConvencaoDaBiblioteca>('convencoes')
  const noDia = (dia: string) => convencoesVigentes(guardadas, dia, new Set()).map(({ vigenteDe }) => vigenteDe)
  // Exactly one convention on each side of the change: the old one on 31 December and the new one
  // on 1 January, with neither overlap nor gap.
  expect(['2026-12-31', '2027-01-01'].map(noDia)).toEqual([['2026-03-01'], ['2027-01-01']])

  // Corrigido o início da nova, a anterior continua acabada na véspera do primeiro que se digitou.
  const digitada = formularioDaConvencao(guardadas.find(({ vigenteDe }) => vigenteDe === '2027-01-01')!, false)
  // The old one now ends on 2026-12-31. Keeping the start on 1 January leaves no gap; moving it to
  // 1 March leaves January and February uncovered, because correcting the new one does not extend
  // the old.
  expect(
    ['2027-01-01', '2027-03-01'].map(vigenteDe => diasSemConvencao({ ...digitada, vigenteDe }, guardadas)),
  ).toEqual([null, { de: '2027-01-01', ate: '2027-02-28' }])

  // Dois corrigem a mesma, abertas ao mesmo tempo.
  const aoAbrir = formularioDaConvencao(guardadas.find(uma => uma.id === id)!, false)
  // The three saves below share `aoAbrir` as baseline, as if the windows had been opened before
  // any of them was saved.
  const comPiso = (centavos: number) => ({ ...aoAbrir, pisos: aoAbrir.pisos.map(piso => ({ ...piso, centavos })) })
  await salvarConvencao(comPiso(220_000), aoAbrir, null)
  // This form still carries the old floor of 210_050 but differs from its baseline in the name
  // alone, so the 220_000 saved just before must remain.
  await salvarConvencao({ ...aoAbrir, nome: 'CCT do Rio' }, aoAbrir, null)
  // Here the same field was changed by both: the baseline says 210_050 and the database already
  // has 220_000, so the save is rejected instead of overwriting.
  await expect(salvarConvencao(comPiso(230_000), aoAbrir, null)).rejects.toThrow('Outra pessoa mudou')
  expect(await servidor.banco.ler(`convencoes/${id}`)).toMatchObject({
    nome: 'CCT do Rio',
    pisos: [{ funcao: 'vigilante', centavos: 220_000 }],
  })
})

test('o acordo exige o CNPJ da empresa, também com letras; a convenção não guarda nenhum', () => {
  const acordo = { ...formularioVazio(), tipo: 'act' as const, empresaCnpj: '12.ABC.345/01DE-35' }
  // `false` is how the validation says that a field has no error.
  expect(errosDaConvencao(acordo).empresaCnpj).toBe(false)
  expect(errosDaConvencao({ ...acordo, empresaCnpj: '12.345' }).empresaCnpj).toContain('precisa do CNPJ')
  // The same typed CNPJ is saved without punctuation for an agreement and as null for a
  // convention, so switching the type leaves no company behind.
  expect([acordo, { ...acordo, tipo: 'cct' as const }].map(form => registroDoFormulario(form).empresaCnpj)).toEqual([
    '12ABC34501DE35',
    null,
  ])
})

test('o acordo de uma empresa cujo CNPJ tem letras só chega a ela', () => {
  const acordo: ConvencaoDaBiblioteca = { ...guardada, tipo: 'act', empresaCnpj: '12ABC34501DE35' }
  // Checks two separate paths, the conventions in force and the library built for the companies,
  // which must agree on who is reached.
  const chega = (cnpj: string) => [
    convencoesVigentes([acordo], '2026-06-01', new Set([limparDocumento(cnpj)])).length,
    bibliotecaDasEmpresas({ convencoes: [acordo], empresas: [{ cnpj }] }).length,
  ]
  // The two CNPJs differ only in their letters. If these were discarded in the comparison, both
  // would become the same digits and the agreement would reach the wrong company.
  expect(['12.ABC.345/01DE-35', '12.XYZ.345/01DE-35'].map(chega)).toEqual([
    [1, 1],
    [0, 0],
  ])
})

// The window is 60 days: from 2026-12-30 to 2027-02-28 there are exactly 60, and one day earlier
// there are 61 and no warning. An earlier end of the floor counts instead of the end of the
// convention, giving 30 days to 2026-10-31. Pending economic clauses ask for attention even 150
// days ahead, and a convention with no end date does not.
test.each([
  ['2026-12-29', {}, []],
  ['2026-12-30', {}, [['chegando', 60]]],
  ['2027-03-02', {}, [['vencida', -2]]],
  ['2026-10-01', { pisoValeAte: '2026-10-31' }, [['chegando', 30]]],
  ['2026-10-01', { economicoPendente: true }, [['economico-pendente', 150]]],
  ['2026-10-01', { vigenteAte: null }, []],
])('em %s, com %o, pede atenção %o', (hoje, campos, esperado) => {
  const achadas = convencoesEmAtencao([{ ...guardada, ...campos }], hoje)
  expect(achadas.map(({ situacao, diasAte }) => [situacao, diasAte])).toEqual(esperado)
  // Once the next validity is in the library, starting the day after this one ends, none of the
  // situations above asks for attention any more.
  const seguinte = { ...guardada, id: 'seguinte', vigenteDe: '2027-03-01', vigenteAte: '2028-02-29' }
  expect(convencoesEmAtencao([{ ...guardada, ...campos }, seguinte], hoje)).toEqual([])
})

test('duas do mesmo sindicato que começam juntas pedem atenção as duas; a seguinte pode ter ganhado um município', () => {
  const em = (id: string, vigenteDe: string, ...municipios: string[]) => ({ ...guardada, id, vigenteDe, municipios })
  // On 2027-01-10 there are 49 days left until 2027-02-28, inside the warning period, so a
  // convention goes unlisted here only if another one follows it.
  const atrasadas = (...convencoes: ConvencaoDaBiblioteca[]) =>
    convencoesEmAtencao(convencoes, '2027-01-10').map(({ convencao }) => convencao.id)
  const antiga = em('a', '2026-03-01', 'Niterói', 'Maricá')
  // With the same start date neither comes after the other, so neither can silence the other's
  // warning.
  expect(atrasadas(antiga, em('b', '2026-03-01', 'Niterói'))).toEqual(['a', 'b'])
  // Counts as the next one although "NITEROI" lost its accent and a municipality was added, since
  // it still covers those of the old one. Its own end is null so that it raises no warning itself.
  const seguinte = { ...em('b', '2027-03-01', 'NITEROI', 'Maricá', 'Itaboraí'), vigenteAte: null }
  expect(atrasadas(antiga, seguinte)).toEqual([])
})

test('o mesmo extrato não entra duas vezes, e a vigência nova encurta a anterior que ainda valia', () => {
  const lido = lerExtrato(EXTRATO)!
  const naBiblioteca = { ...registroDoFormulario(lido), id: 'rn' }
  expect(errosDaConvencao(lido, [naBiblioteca]).registroMediador).toContain('já está na biblioteca')
  // With the id of the stored record the form is a correction of it, and its registration number
  // is not a repetition.
  expect(errosDaConvencao({ ...lido, id: 'rn' }, [naBiblioteca]).registroMediador).toBe(false)
  // Shortened to the eve when the new start falls inside the period. Null when the old one already
  // ends before the new start, and also when both start on the same day, where the eve would
  // precede its own beginning.
  expect(['2027-01-01', '2027-03-01', '2026-03-01'].map(inicio => fimDaAnterior(naBiblioteca, inicio))).toEqual([
    '2026-12-31',
    null,
    null,
  ])
})

test('a função corrigida vale na tabela, a que ficou sem valor sai, e um adicional em branco não vira zero', () => {
  const form = formularioDaConvencao(
    { ...guardada, tabelaDeFuncoes: [{ nome: 'VIGILANTE', centavos: 210_050 }], noturno: null },
    true,
  )
  // The spaces around the first name must be trimmed, and the second function, with zero cents,
  // must not be saved as a floor of zero.
  const tabelaDeFuncoes = [
    { nome: ' VIGILANTE ', centavos: 220_000 },
    { nome: 'LÍDER', centavos: 0 },
  ]
  expect(registroDoFormulario({ ...form, tabelaDeFuncoes }).tabelaDeFuncoes).toEqual([
    { nome: 'VIGILANTE', centavos: 220_000 },
  ])
  // The hours are filled in and the percentage is blank, so the benefit is ticked but incomplete:
  // it has to be an error, not a rate of zero.
  const noturno = { percentual: '', inicio: '22:00', fim: '05:00' }
  expect(errosDaConvencao({ ...form, noturno }).noturno).toContain('percentual')
})
