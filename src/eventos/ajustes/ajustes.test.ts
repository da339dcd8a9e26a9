/*
 * Calls the form functions of the settings, house, contractor and price screens directly with
 * small literal values, without opening a test server. The path checked is the same in most
 * places: a form is built from defaults, a few values are changed, and the record to be saved or
 * the error text is compared. Some cases feed one function's result into the next, as when a saved
 * price goes on to the margin calculation, so a change in the saved shape shows up there too.
 */
import { describe, expect, test } from 'vitest'
import { envioDaFaturaDoContratante } from '../casas/envioDaFatura'
import { casaParaGravar, coordenadasColadas, formularioDaCasa } from '../casas/formularioDaCasa'
import {
  contatoATrazer,
  contratanteParaGravar,
  errosDoContratante,
  formularioDoContratante,
  novoContato,
} from '../casas/formularioDoContratante'
import { avisoDaMargem, formularioDoPreco, margemDoPreco, precoParaGravar } from '../precos/formularioDoPreco'
import type { CampoDeCadastro } from '../tipos'
import { emailEmUso } from './bibliotecas'
import { camposEmFalta, problemaDosExtras } from './cadastroExigido'
import { cadastroParaGravar, errosDoCadastro, formularioDoCadastro } from './formularioDoCadastro'
import { fraseDosTextosSalvos, lugaresEstranhos, textosDaNoite, textosParaGravar } from './textosDaNoite'

describe('a cerca da casa', () => {
  const cerca = { lat: -1.5, lng: -2.5, raioM: 400, bloquearFora: true }
  // Commas may be decimal marks and separators in the same text, as in the third row, and
  // surrounding words are ignored. Whole numbers such as "-22, -43" are refused, and so is -122.5,
  // which lies outside the -90 to 90 range of a latitude.
  test.each([
    ['-22.97, -43.18', [-22.97, -43.18]],
    ['lugar: -22,97; -43,18 (porta)', [-22.97, -43.18]],
    ['-22,97, -43,18', [-22.97, -43.18]],
    ['-22, -43', null],
    ['-122.5, -43.1', null],
    ['sem números', null],
  ])('%s', (texto, lido) => {
    // A null row stays null through the &&, so the same assertion covers refusals. On success only
    // lat and lng change: the radius of 400 and bloquearFora must survive from the fence passed
    // in.
    expect(coordenadasColadas(texto, cerca)).toEqual(
      lido && { lat: lido[0], lng: lido[1], raioM: 400, bloquearFora: true },
    )
  })
  // Zero does not follow the rule for small numbers: 10 is raised to 25, but 0 becomes 150. A
  // plain minimum would turn both into 25 and break the second row.
  test.each([
    [10, 25],
    [0, 150],
    [400, 400],
  ])('raio de %i fica %i', (raioM, guardado) => {
    const form = { ...formularioDaCasa(), nome: ' Clube ', geo: { ...cerca, raioM } }
    expect(casaParaGravar(form, [])).toMatchObject({ nome: 'Clube', clienteNome: null, geo: { raioM: guardado } })
  })
  // Latitude and longitude both at zero mean that no place was set, so the whole fence is saved as
  // null even though a radius and bloquearFora are filled in.
  test('em zero e zero não há cerca', () =>
    expect(casaParaGravar({ ...formularioDaCasa(), geo: { ...cerca, lat: 0, lng: 0 } }, []).geo).toBeNull())
})

test('o contratante: quem recebe, e o que vai com a fatura', () => {
  const principal = { contatoNome: 'Ana Maria', telefone: '(21) 98765-4321' }
  // The offer uses the first name alone in its label. It disappears once the same contact is in
  // the list, and it is not made for 98765-4321, which lacks the area code.
  const trazer = contatoATrazer(principal, [])!
  expect(trazer.rotulo).toBe('Trazer Ana')
  expect(contatoATrazer(principal, [novoContato(trazer.contato)])).toBeNull()
  expect(contatoATrazer({ ...principal, telefone: '98765-4321' }, [])).toBeNull()
  const form = {
    ...formularioDoContratante(),
    email: ' Fin@Casa.COM ',
    contatos: [novoContato(), novoContato({ nome: 'Zé' })],
  }
  // Saving trims and lowercases the address, drops the contact left blank and keeps Zé. An
  // untouched invoice choice is stored as null, which leaves the decision to the environment's
  // default.
  expect(contratanteParaGravar(form)).toMatchObject({
    email: 'fin@casa.com',
    envioDaFatura: null,
    contatos: [{ nome: 'Zé' }],
  })
  // An empty address and two addresses separated by a comma are both accepted; fin@casa fails
  // because its domain has no dot. The double negation reduces the message to a boolean, so its
  // wording may change freely.
  const tortos = ['', 'fin@casa.com, dono@casa.com', 'fin@casa'].map(
    email => !!errosDoContratante({ ...form, email }, []).email,
  )
  expect(tortos).toEqual([false, false, true])
  // The cast pushes a value outside the type, as an old or damaged record could hold. It must fall
  // back to the environment's default, and origem must say so.
  expect(
    envioDaFaturaDoContratante({ envioDaFatura: 'outra' as never }, { envioDaFaturaPadrao: 'fatura_e_termo' }),
  ).toEqual({
    envio: 'fatura_e_termo',
    levaTermo: true,
    origem: 'padrao-do-ambiente',
  })
})

test('a margem avisa quando não sobra nada; salvar traz de volta a linha desativada', () => {
  // The costs add up to 10000 + 6000 + 4000 = 20000 cents. Charging exactly 20000 leaves nothing
  // and already warns, while 20001 leaves one cent and is silent. At 25000 the profit is 5000,
  // which is 20% of the price charged.
  const form = { ...formularioDoPreco(), diariaCentavos: 10000, refeicaoCentavos: 6000, comissaoCentavos: 4000 }
  expect(avisoDaMargem({ ...form, cobradoCentavos: 20000 })).toContain('NEGATIVA')
  expect(avisoDaMargem({ ...form, cobradoCentavos: 20001 })).toBeNull()
  const preco = { ...precoParaGravar({ ...form, cobradoCentavos: 25000 }), id: 'p' }
  expect(preco.ativo).toBe(true)
  expect(margemDoPreco(preco)).toEqual({ lucroCentavos: 5000, pct: 20 })
})

describe('o cadastro que se exige', () => {
  const extra: CampoDeCadastro = { id: 'x', rotulo: 'Tem carro?', tipo: 'simnao', obrigatorio: true }
  const config = {
    camposObrigatorios: ['email'],
    camposCadastro: [extra, { ...extra, id: 'y', soParaFuncoes: ['Copa'] }],
  }
  test('a lei vale para o vigilante, diga o ambiente o que disser; "não" é resposta', () => {
    const falta = (pessoa: Parameters<typeof camposEmFalta>[0]) => camposEmFalta(pessoa, config).map(c => c.id)
    // Only email is required by config; cnv and reciclagem come from the catalogue's legal flag.
    // Field y is absent because it is asked of Copa alone. Catalogue items come before the
    // environment's own, so the order matters here.
    expect(falta({ funcoes: ['Vigilante'] })).toEqual(['email', 'cnv', 'reciclagem', 'x'])
    expect(falta({ funcoes: ['Copa'], email: 'a@b.c', camposExtras: { x: false, y: true } })).toEqual([])
  })
  test('as respostas se conferem pela forma de cada campo', () => {
    const escolha: CampoDeCadastro = { id: 'e', rotulo: 'Tamanho', tipo: 'escolha', opcoes: ['P'], obrigatorio: false }
    // The false given to the required field x passes, since only an absent or blank answer counts
    // as missing.
    expect(problemaDosExtras([escolha, extra], { e: 'P', x: false })).toBeNull()
    expect(problemaDosExtras([escolha], { e: 'XG' })).toBe('Escolha uma das opções de "Tamanho".')
    expect(problemaDosExtras([extra], {})).toBe('Falta preencher "Tem carro?".')
  })
  test('texto igual ao de fábrica se guarda vazio; sem cargo, nada se grava', () => {
    const form = formularioDoCadastro({ linkCadastroTitulo: 'Venha!' } as object)
    // The second field has a blank label and must vanish on saving; the first comes out with ativo
    // written as true although it was never set.
    form.camposCadastro = [extra, { ...extra, id: 'z', rotulo: ' ' }]
    form.pedeDadosDoRecibo = true
    expect(cadastroParaGravar(form)).toMatchObject({
      linkCadastroTitulo: 'Venha!',
      linkCadastroFim: '',
      camposCadastro: [{ id: 'x', ativo: true }],
      pedeDadosDoRecibo: true,
    })
    // Both entries trim down to nothing, so a list of two blank rows counts as having no cargo.
    expect(errosDoCadastro({ ...form, funcoes: [' ', ''] }).funcoes).toContain('ao menos um cargo')
  })
  test('uma pergunta de escolher sem opções ninguém responderia; a que já não se faz não precisa delas', () => {
    const escolha: CampoDeCadastro = { ...extra, id: 'e', rotulo: 'Tamanho', tipo: 'escolha', opcoes: [' ', ''] }
    // Fields without a problem still have a key holding false, so the values are filtered before
    // they are compared.
    const erros = (campo: CampoDeCadastro) =>
      Object.values(errosDoCadastro({ ...formularioDoCadastro({}), camposCadastro: [campo] })).filter(Boolean)
    expect(erros(escolha)).toEqual([expect.stringContaining('Escreva as opções de "Tamanho"')])
    expect([erros({ ...escolha, ativo: false }), erros({ ...escolha, opcoes: ['P'] })]).toEqual([[], []])
  })
})

test('os textos do relatório: só se guarda o que difere do padrão', () => {
  const textos = textosDaNoite({})
  expect(fraseDosTextosSalvos(textosParaGravar(textos))).toBe('Pronto: tudo de volta ao texto padrão do sistema.')
  // One phrase and one treatment differ from their defaults, so each group keeps a single key and
  // the sentence counts 1 + 1 = 2.
  textos.frases.semAchados = 'Nada.'
  textos.tratamentos.Chuva = 'Toldos.'
  const salvos = textosParaGravar(textos)
  expect(salvos).toEqual({ textosRelatorio: { semAchados: 'Nada.' }, tratamentosRisco: { Chuva: 'Toldos.' } })
  expect(fraseDosTextosSalvos(salvos)).toMatch(/^Salvo! 2 texto/)
  expect(lugaresEstranhos('{{casa}} e {{cassa}}', ['casa'])).toEqual(['cassa'])
})

test('sem escolha, ou com o modelo apagado, a carta sai pelo de fábrica', () => {
  const meu = { id: 'e1', nome: 'Curta', tipo: 'fatura' as const, assunto: 'a', corpo: 'b', despedida: 'c' }
  expect(emailEmUso({ emails: [meu], emailEmUso: { fatura: 'e1' } }, 'fatura').nome).toBe('Curta')
  // The chosen id is still recorded but its model is gone from the list, so the search finds
  // nothing and the factory model is returned, marked fixo.
  expect(emailEmUso({ emails: [], emailEmUso: { fatura: 'e1' } }, 'fatura')).toMatchObject({
    fixo: true,
    nome: 'Modelo 1',
  })
})
