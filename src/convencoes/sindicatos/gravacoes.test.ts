/*
 * Runs the writing side of the unions screen against a test environment: saving unions, saving,
 * importing, erasing and restoring instruments, building them from existing records, and changing
 * a post's choice. Most tests write through the real functions and then read back with lerRegua,
 * while a few only compute a plan or comparison from in-memory cadastros. The environment is
 * entered once and nothing here clears it between tests, so records pile up. Expectations on whole
 * lists, such as the single union of the first test, therefore depend on the order of the tests.
 */
import { SEMPRE } from '@nuvem/comum/anteriores'
import { expect, test } from 'vitest'
import type { PoliticaBeneficio } from '@/beneficios/tipos'
import type { Empresa } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { setItem, updateItem } from '@/data/gravacao/itens'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { todosNaData } from '@/data/passado/passado'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { apagadaEm, type Instrumento } from '../instrumentos'
import { enquadrarPessoa, pedidoDaPessoa } from '../regua/enquadrarPessoa'
import { acordo, convencao, versoes } from '../regua/paraTestes'
import { instrumentosDoPosto } from '../regua/registro'
import { gravarSindicato, sindicatoEmEdicao } from './gravarSindicato'
import { errosDoInstrumento, instrumentoEmEdicao, instrumentoParaGravar } from './instrumentos/edicao'
import {
  apagarInstrumento,
  gravarInstrumento,
  oQueValiaAoApagar,
  restaurarInstrumento,
} from './instrumentos/gravarInstrumento'
import { importarDaBiblioteca } from './instrumentos/importarDaBiblioteca'
import { oQueSeguiam } from './instrumentos/quemSegue'
import { montarAPartirDosCadastros } from './montagem/montarAPartirDosCadastros'
import { planoDaMontagem } from './montagem/planoDaMontagem'
import { cadastrosDeTeste, vigilante } from './paraTestes'
import { filtrarPessoas } from './pessoas/filtrosDasPessoas'
import { gravarEscolhaDoPosto } from './pessoas/gravarEscolhaDoPosto'
import { linhasDasPessoas } from './pessoas/linhasDasPessoas'
import { textosDoDinheiro } from './pessoas/textosDoDinheiro'

await entrarNoAmbienteDeTeste('RH')
/**
 * Each call gives a snapshot. Tests keep an old one on purpose to act as someone whose screen has
 * not yet seen later writes.
 */
const lerRegua = async () => ({
  sindicatos: await lerUmaVez('sindicatos'),
  instrumentos: await lerUmaVez('instrumentos'),
})

test('o sindicato novo se guarda pelo CNPJ, uma vez só', async () => {
  const novo = {
    ...sindicatoEmEdicao(null),
    nome: ' Motoristas ',
    cnpj: '99.888.777/0001-00',
    municipios: 'Niterói, ,Maricá',
  }
  // This one has 13 digits, so the length check answers first. The next has 14 but ends in 01
  // instead of 00, so only the check digits are wrong.
  await expect(gravarSindicato({ ...novo, cnpj: '9988877700016' }, null, [])).rejects.toThrow('O CNPJ tem 14 números.')
  await expect(gravarSindicato({ ...novo, cnpj: '99888777000101' }, null, [])).rejects.toThrow('CNPJ inválido')
  await gravarSindicato(novo, null, [])
  const { sindicatos } = await lerRegua()
  // The id is built from the digits alone, the name is trimmed, and the blank between the two
  // commas yields no municipality.
  expect(sindicatos).toMatchObject([
    { id: 'sind_99888777000100', nome: 'Motoristas', base: { uf: 'RJ', municipios: ['Niterói', 'Maricá'] } },
  ])
  // The duplicate is found in the list handed over, not in storage, which is why the union just
  // saved has to be passed here.
  await expect(gravarSindicato(novo, null, sindicatos)).rejects.toThrow('Já existe um sindicato')
})

test('o instrumento diz as três primeiras recusas, cobra a vigência do rascunho, e só o acordo guarda abrangência', async () => {
  // A draft with no end date, used to show that being a draft does not excuse the version from
  // having one.
  const semFim = versoes({}, { situacao: 'rascunho', vigenteAte: '' })
  // The anchors matter: the message must stop after three complaints, although this version also
  // lacks its end, which the next call shows to be refused.
  await expect(
    gravarInstrumento({ ...instrumentoEmEdicao(null), tipo: 'ACT', versoes: semFim }, null, []),
  ).rejects.toThrow(/^Escreva o nome\. Diga a categoria\. Escolha o sindicato dos empregados\.$/)
  await expect(gravarInstrumento(instrumentoEmEdicao(convencao('c', { versoes: semFim })), null, [])).rejects.toThrow(
    'Versão de 01/01/2026: Informe o fim',
  )
  // The two entries differ only by a leading space, so trimming makes them the same function and
  // one is kept.
  const editado = instrumentoEmEdicao(acordo('a', {}, { abrangencia: { funcoes: [' Vigia', 'Vigia'], postoIds: [] } }))
  expect(instrumentoParaGravar(editado, 'a').versoes?.[0]?.abrangencia).toEqual({ funcoes: ['Vigia'], postoIds: [] })
  // Switching the type to CCT must drop the field altogether, not leave it empty.
  expect(instrumentoParaGravar({ ...editado, tipo: 'CCT' }, 'a').versoes?.[0]).not.toHaveProperty('abrangencia')
})

test('o porquê da atividade preponderante só se cobra das empresas que o formulário mostra', () => {
  // Only the justification is removed; the rest of the attachment stays as the helper made it, so
  // no other error can explain the result.
  const anexos = [{ ...convencao('c').anexos![0]!, justificativa: null }]
  // Takes the ids of the companies the form would show, and returns the errors raised with just
  // those in view.
  const errosVendo = (...ids: string[]) =>
    errosDoInstrumento(
      instrumentoEmEdicao(convencao('c', { anexos })),
      ids.map(id => ({ id, nome: 'Alfa' }) as Empresa),
    )
  expect(errosVendo('e1')).toMatchObject({ 'anexo:e1': expect.stringMatching(/^Alfa: escreva por que/) })
  // The attachment of e1 still lacks its reason, but with only e2 on screen nobody could fill it
  // in, so it must not block. Fields without error may hold false, hence the filter.
  expect(Object.values(errosVendo('e2')).filter(Boolean)).toEqual([])
})

test('importar de novo não desfaz o nome nem o CNPJ do sindicato, e outro início vira outra versão', async () => {
  const registro = { id: 'r', nome: 'Asseio', categoria: 'asseio', uf: 'RJ', vigenteDe: '2026-03-01' }
  expect(await importarDaBiblioteca(registro, await lerRegua())).toContain('Falta o CNPJ')
  const importado = (await lerRegua()).sindicatos.find(({ id }) => id === 'sind_bib_r')!
  // The edit keeps the id sind_bib_r, since an existing union is written back under its own id
  // even when the CNPJ changes. That stable id lets a later import find it again.
  await gravarSindicato({ ...sindicatoEmEdicao(importado), nome: 'Outro nome', cnpj: '55444333000100' }, importado, [])
  // Taken after the rename and reused for all the imports below, so the second new start is
  // imported without knowledge of the first.
  const antes = await lerRegua()
  expect(await importarDaBiblioteca(registro, antes)).toBe('Esta versão já está no seu cadastro.')
  // A segunda é de um colega, que ainda não via a primeira.
  for (const vigenteDe of ['2026-04-01', '2026-05-01'])
    expect(await importarDaBiblioteca({ ...registro, vigenteDe }, antes)).not.toContain('Falta o CNPJ')
  const { sindicatos, instrumentos } = await lerRegua()
  // Neither later import may bring back the library's name or blank out the CNPJ typed by hand.
  expect(sindicatos).toEqual(antes.sindicatos)
  // Three starts give three versions in one instrument, and neither of the two written from the
  // same snapshot overwrites the other. The record states no end, so the one starting 2026-03-01
  // ends a year later less a day, on 2027-02-28.
  expect(instrumentos).toMatchObject([
    {
      categoria: 'Asseio e conservação',
      versoes: [{ vigenteAte: '2027-02-28' }, { id: 'v_bib_r_2026-05-01' }, { id: 'v_bib_r_2026-04-01' }],
    },
  ])
})

test('a convenção renovada na biblioteca não traz o que se escreveu na de antes, e ao importá-la diz-se o que era', async () => {
  const registro = { id: 'v26', nome: 'Vigias', categoria: 'vigilancia', uf: 'RJ', sindicatoLaboral: 'Vigias' }
  await importarDaBiblioteca({ ...registro, vigenteDe: '2026-01-01' }, await lerRegua())
  const clausulas = {
    beneficioPoliticaId: 'vales',
    adicionais: { horaExtraComumPct: 60, noturnoPercentual: 30 },
    reajuste: { percentual: 4 },
  }
  // Stands for what someone wrote by hand after the import: a benefit policy, overtime, night
  // premium and a raise.
  await updateItem('instrumentos', 'ins_bib_v26', { versoes: versoes(clausulas) })
  // The renewed record brings its own night rule, so that subject needs no reminder.
  const noturno = { percentual: 35, regraDaHora: 'reduzida', inicio: '22:00', fim: '05:00', clausula: '' }
  const nova = { ...registro, id: 'v27', vigenteDe: '2027-01-01', noturno }
  const regua = await lerRegua()
  // Of the four subjects written before, the message names only benefit and overtime. The night
  // premium is already in the new record, and the 4% raise is not announced as something to carry
  // over.
  expect(await importarDaBiblioteca(nova, regua)).toContain(
    'A de antes trata também de Benefício (VR, VA, VT) e Hora extra comum: o que continua, escreva nesta.',
  )
  // Same data as an agreement instead of a convention: it does not renew the earlier convention,
  // so no reminder may appear.
  const doutraEmpresa = { ...nova, id: 'act', tipo: 'act' as const }
  expect(await importarDaBiblioteca(doutraEmpresa, regua)).not.toContain('A de antes')
})

const POLITICA: PoliticaBeneficio = {
  id: 'nova',
  nome: 'Vigilantes',
  categoria: 'vigilancia',
  sindicatoLaboral: 'Sindicato V',
  uf: 'RJ',
  municipios: [],
  vigenteDe: '2026-01-01',
  vigenteAte: '2026-12-31',
  situacao: 'ativa',
  alimentacao: [],
}
const comCnpj = (id: string, cnpjSindCategProf: string) => vigilante(id, { esocial: { cnpjSindCategProf } })
const CARIMBO = { em: '', por: null }

test('a montagem junta as políticas de uma convenção em versões, e repetida não cria nada', async () => {
  // Two policies of the same union and category with different starts, the older one without an
  // end.
  const politicasBeneficio = [POLITICA, { ...POLITICA, id: 'velha', vigenteDe: '2025-01-01', vigenteAte: null }]
  const tela = {
    ...cadastrosDeTeste([], [comCnpj('a', '12345678000195')], { politicasBeneficio }),
    salvar: async () => {},
  }
  expect((await montarAPartirDosCadastros({ ...tela, regua: await lerRegua() })).frase).toContain(
    '2 cadastro(s) novo(s)',
  )
  const regua = await lerRegua()
  // Both policies end up in one instrument, named after the older one. The version resting on
  // 'nova' is active and the other is a draft. The union comes from the CNPJ in the person's
  // eSocial data.
  expect(regua.instrumentos.find(({ id }) => id === 'ins_pol_velha')).toMatchObject({
    sindicatoLaboralId: 'sind_12345678000195',
    anexos: [{ empresaId: 'e1', preponderante: false }],
    versoes: [{ situacao: 'rascunho' }, { situacao: 'ativa', clausulas: { beneficioPoliticaId: 'nova' } }],
  })
  // Planning again over what was just written must find nothing to add; otherwise each run of the
  // assembly would duplicate records.
  expect(planoDaMontagem({ ...tela, regua }, CARIMBO)).toMatchObject({
    sindicatos: [],
    instrumentos: [],
    acrescimos: [],
  })
})

test('a montagem não devolve à convenção a empresa e o posto que a deixaram', async () => {
  // Shares its convencaoId with the post built below, which gives the assembly two trails back to
  // the convention that was left.
  const municipal = { ...POLITICA, id: 'municipal', convencaoId: 'tabela-velha' }
  const versao = versoes({ beneficioPoliticaId: 'municipal' })
  await setItem('instrumentos', 'deixada', convencao('deixada', { versoes: versao, postosQueEscolheram: ['p1'] }))
  // The company and the post leave from 1 June on. From here the record no longer lists them,
  // though the policy and the post still point to it.
  await updateItem('instrumentos', 'deixada', { anexos: [], postosQueEscolheram: [], valeDesde: '2026-06-01' })
  const ler = async () => (await lerRegua()).instrumentos.find(({ id }) => id === 'deixada')!
  const deixada = await ler()
  const tela = cadastrosDeTeste([deixada], [vigilante('a')], { politicasBeneficio: [municipal] })
  const posto = { ...tela.postos.get('p1')!, convencoes: { vigilancia: 'tabela-velha' } }
  await montarAPartirDosCadastros({ ...tela, postos: new Map([['p1', posto]]), salvar: async () => {} })
  // Compares the whole record, so even a harmless-looking rewrite by the assembly would fail the
  // test.
  expect(await ler()).toEqual(deixada)
})

test('a montagem não escolhe entre dois CNPJs, não grava palpite e não repete a convenção feita à mão', () => {
  // Plans without writing: two people whose records name different union CNPJs, and one policy
  // that could belong to either.
  const planejar = (...instrumentos: Instrumento[]) =>
    planoDaMontagem(
      cadastrosDeTeste(instrumentos, [comCnpj('a', '12345678000195'), comCnpj('b', '98765432000198')], {
        politicasBeneficio: [POLITICA],
      }),
      CARIMBO,
    )
  const { sindicatos, categoriaDasFuncoes, pendencias } = planejar()
  // Neither CNPJ is picked and no function gets a category; both doubts come out as pending
  // matters for a person to settle.
  expect([sindicatos.map(({ cnpj }) => cnpj), categoriaDasFuncoes.size]).toEqual([[''], 0])
  expect(pendencias.map(({ assunto }) => assunto)).toEqual(
    expect.arrayContaining(['CNPJ sem sindicato', 'Categoria a confirmar']),
  )
  // Made by hand on the same policy but without companies. The plan must recognise it by that
  // policy and only add e1, not create a second convention.
  const minha = convencao('minha', { anexos: [], versoes: versoes({ beneficioPoliticaId: 'nova' }) })
  expect(planejar(minha)).toMatchObject({
    instrumentos: [],
    acrescimos: [{ id: 'minha', anexos: [{ empresaId: 'e1' }] }],
  })
  // An erased one still counts as known: it is neither completed nor replaced by a new instrument.
  expect(planejar({ ...minha, apagada: true })).toMatchObject({ instrumentos: [], acrescimos: [] })
})

test('a comparação diz só o que muda, e um aviso sozinho não conta como mudança', () => {
  // A raise and a wage table give person a something to compare; person b, as Gerente, is expected
  // to have no change at all.
  const cct = convencao('cct', { versoes: versoes({ reajuste: { percentual: 4.5 }, bibliotecaConvencaoId: 'tabela' }) })
  const linhas = linhasDasPessoas(
    cadastrosDeTeste(
      [cct, acordo('act', { adicionais: { noturnoPercentual: 15 } })],
      [vigilante('a'), vigilante('b', { cargo: 'Gerente' })],
    ),
  )
  // Person a has only a warning under chave while soma lists the floor and the raise. The \s in
  // the pattern accepts the special space that currency formatting may put after R$.
  expect(linhas.map(({ dinheiro }) => textosDoDinheiro(dinheiro))).toMatchObject([
    {
      chave: expect.stringMatching(/^atenção: /),
      soma: expect.stringMatching(/^piso: sem tabela → Tabela R\$\s1\.900,00 · reajuste: 4,5%$/),
    },
    { chave: 'igual', soma: '' },
  ])
  // Both people count as equal, since the warning on a is not a change. The same person a is still
  // found through soma, so the two filters overlap.
  expect(filtrarPessoas(linhas, { dinheiro: 'igual' })).toHaveLength(2)
  expect(filtrarPessoas(linhas, { dinheiro: 'soma', motivo: 'acordo' })).toMatchObject([{ id: 'a' }])
})

test('a convenção que a empresa só segue no mês que vem ainda não rege ninguém', () => {
  const { anexos } = convencao('c')
  // A history entry: until 30 June the field held this value, and from 1 July the record's current
  // value applies.
  const ateJunho = (valor: unknown) => [{ campo: 'anexos', ate: '2026-06-30', valor }]
  // The two are mirror images. Velha has companies only in its history, nova only in its present,
  // so the company passes from one to the other at the turn of the month.
  const velha = convencao('velha', { anexos: [], anteriores: ateJunho(anexos) })
  const nova = convencao('nova', { anteriores: ateJunho([]) })
  const cadastros = cadastrosDeTeste([velha, nova], [vigilante('a')])
  const regeEm = (hoje: string) => linhasDasPessoas({ ...cadastros, hoje })[0]?.r.instrumento?.id
  // On 10 June the history still applies and velha governs; on 1 July the present applies and nova
  // does. Reading current fields for June would wrongly give nova.
  expect(['2026-06-10', '2026-07-01'].map(regeEm)).toEqual(['velha', 'nova'])
})

test('a escolha nova do posto desfaz só a anterior da mesma categoria', async () => {
  const postosQueEscolheram = ['p1', 'p2']
  const nova = convencao('x1')
  const todas = [
    nova,
    convencao('x2', { postosQueEscolheram }),
    convencao('x3', { postosQueEscolheram, categoria: 'Asseio' }),
  ]
  for (const instrumento of todas) await setItem('instrumentos', instrumento.id, instrumento)
  // Names only x2: x3 was also chosen by p1, but belongs to another category and is not displaced.
  expect(oQueSeguiam(nova, { postosQueEscolheram: ['p1'] }, todas)).toBe('x2')
  await gravarEscolhaDoPosto('p1', nova, todas, hoje())
  const { instrumentos } = await lerRegua()
  const postosDe = ({ id }: Instrumento) => instrumentos.find(um => um.id === id)?.postosQueEscolheram
  // x1 gains p1, x2 loses p1 but keeps p2, and x3 keeps both.
  expect(todas.map(postosDe)).toEqual([['p1'], ['p2'], ['p1', 'p2']])
  // The change starts today, so yesterday's view must still lead p1 to x2; past months keep the
  // choice they had.
  const ontem = todosNaData(instrumentos, somarDias(hoje(), -1))
  expect(instrumentosDoPosto(ontem, 'p1')).toMatchObject({ 'vigilancia patrimonial': 'x2' })
})

test.each([
  ['convenção', convencao('apagada')],
  ['acordo', acordo('apagado')],
])('apagar de um dia em diante deixa os meses de antes como foram: %s', async (_, guardada) => {
  const { id } = guardada
  await setItem('instrumentos', id, guardada)
  expect(oQueValiaAoApagar(guardada, [])).toBe(id)
  // The date given is the first day without the instrument, so the message quotes the day before
  // as the last one.
  expect(await apagarInstrumento(guardada, '2026-06-01')).toContain('31/05/2026')
  const ler = async () => (await lerRegua()).instrumentos.find(um => um.id === id)!
  // Returns those of the given days on which this instrument governs a test person. It rebuilds
  // the records as they stood on each day and keeps only this id, so leftovers of other tests
  // cannot win the match.
  const regeu = async (...dias: string[]) => {
    const { sindicatos, instrumentos } = await lerRegua()
    return dias.filter(data => {
      const daqui = todosNaData(instrumentos, data).filter(um => um.id === id)
      const pedido = pedidoDaPessoa({ sindicatos, instrumentos: daqui }, vigilante('a', { cargo: 'Vigilante' }), null)
      const funcoes = [{ nome: 'Vigilante', categoriaSindical: 'vigilancia patrimonial' }]
      return enquadrarPessoa({ ...pedido, funcoes, enquadramentoDeHoje: null, data }).instrumento?.id === id
    })
  }
  // One day before the erasure, its first day, the day of the later restoration, and one well
  // after it.
  const DIAS = ['2026-05-31', '2026-06-01', '2026-08-01', '2026-10-01'] as const
  expect(await regeu(...DIAS)).toEqual(['2026-05-31'])

  // Restaurada e apagada de novo, ainda que por engano ou de antes de ter acabado, não sai dos dias em que valeu.
  for (const outraVez of [SEMPRE, '2026-02-01']) {
    // Restoring from 1 August leaves a gap: 1 June stays out, while August and October come back.
    await restaurarInstrumento(await ler(), '2026-08-01')
    expect(await regeu(...DIAS)).toEqual(['2026-05-31', '2026-08-01', '2026-10-01'])
    // Both dates lie before the restoration, yet 31 May survives. Erasing again only takes away
    // what the restoration gave back.
    await apagarInstrumento(await ler(), outraVez)
    expect(await regeu(...DIAS)).toEqual(['2026-05-31'])
  }
  // Without a date the record itself would go, and with it the days it governed, so a dated
  // erasure makes this call refuse.
  await expect(apagarInstrumento(guardada)).rejects.toThrow('já se apagou de um dia em diante')
  expect(await regeu(...DIAS)).toEqual(['2026-05-31'])

  // Restoring from SEMPRE also closes the June gap, and with no dated erasure left the undated one
  // below removes the record.
  await restaurarInstrumento(await ler(), SEMPRE)
  expect(await regeu(...DIAS)).toEqual(DIAS)
  await apagarInstrumento(await ler())
  expect(await ler()).toBeUndefined()
})

test('a que ficou sem empresas apaga-se sem sair dos dias em que as teve', async () => {
  await setItem('instrumentos', 'largada', convencao('largada'))
  // The companies leave on 1 June, so nothing is governed now, but May still depends on this
  // record.
  await updateItem('instrumentos', 'largada', { anexos: [], valeDesde: '2026-06-01' })
  const ler = async () => (await lerRegua()).instrumentos.find(({ id }) => id === 'largada')!
  expect(oQueValiaAoApagar(await ler(), [])).toBe('')
  // With no date given, the record is kept and marked instead of deleted, because its past still
  // matters.
  await apagarInstrumento(await ler())
  // The async map yields promises, which is why each is awaited in the expectation.
  const [emMaio, emJunho] = ['2026-05-31', '2026-06-01'].map(async dia => apagadaEm(await ler(), dia))
  expect([await emMaio, await emJunho]).toEqual([false, true])
})

test('a que só rege por exceção, apagada de um dia em diante e restaurada, ainda se pode apagar', async () => {
  // Has no companies from the start, so no company ties it to a date of its own.
  await setItem('instrumentos', 'rara', convencao('rara', { anexos: [] }))
  const ler = async () => (await lerRegua()).instrumentos.find(({ id }) => id === 'rara')!
  await apagarInstrumento(await ler(), '2026-06-01')
  await restaurarInstrumento(await ler(), '2026-08-01')
  // Unlike the refusal in the test above, the restoration came in between, so an undated erasure
  // goes through. It covers August but leaves 31 May as it was.
  await apagarInstrumento(await ler())
  expect([apagadaEm(await ler(), '2026-05-31'), apagadaEm(await ler(), '2026-08-01')]).toEqual([false, true])
})
