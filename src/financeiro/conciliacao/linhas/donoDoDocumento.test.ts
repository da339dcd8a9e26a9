/*
 * Checks how the bank's shortened text is matched to registered people: whom a line names, whether
 * it names someone other than a title's owner, and how many letters of a name it carries. The
 * first two tables share one register, whose similar names make a wrong match show up.
 */
import { expect, test } from 'vitest'
import { comAsEmpresas, donosDoDocumento, ehDinheiroDeOutro, porDocumento } from './donoDoDocumento'
import { letrasDaPessoa, partesDoNome, partesDoTexto } from './memo'

const NOMES = [
  'Condomínio Edifício Solar',
  'Condomínio Edifício Lua',
  'Condomínio Parque',
  'Banco de Sangue',
  'Papelaria Central Ltda',
  'Cobrança Fácil',
  'Sol',
  'Sol Uniformes Ltda',
  'Posto 2000',
]
/**
 * Only the Malharia and the house company carry documents; the rest can be found by name alone.
 */
const CADASTRADOS = comAsEmpresas(
  porDocumento([...NOMES.map(nome => ({ nome })), { nome: 'Malharia Boa Vista', documento: '11.222.333/0001-81' }]),
  [{ id: 'e2', nome: 'Limpa Norte Serviços Ltda', cnpj: '11.444.777/0001-61' }],
)

// A cut "CONDOMINIO E" fits two buildings, so both come back. In the last two rows a document
// outranks the name: 11222333000262 reaches the Malharia by its root 11222333, and an unknown
// document gives nobody, although the text names the Papelaria.
test.each([
  ['RECEB PIX CONDOMINIO E 21/01', ['Condomínio Edifício Lua', 'Condomínio Edifício Solar']],
  ['RECEB PIX CONDOMINIO EDIFICIO S21/01', ['Condomínio Edifício Solar']],
  ['RECEB PIX CONDOMINIO EDIFICIO NEVE', []],
  ['BANCO DO BRASIL', []],
  ['LIQUIDACAO DE COBRANCA', []],
  ['PAGTO ELETRON COBRANCA PAPELARIA CENT', ['Papelaria Central Ltda']],
  ['INT TIT PAPELARIA', ['Papelaria Central Ltda']],
  ['PIX ENVIADO SOL UNIFORMES REF MAIO', ['Sol Uniformes Ltda']],
  ['COMPRA CARTAO POSTO 2000 KM 12', ['Posto 2000']],
  ['PIX ENVIADO LIMPA NORTE SERVICO', ['Limpa Norte Serviços Ltda']],
  ['PIX 11222333000262 PAPELARIA CENTRAL', ['Malharia Boa Vista']],
  ['PIX 45997418000153 PAPELARIA CENTRAL', []],
])('"%s" nomeia %j', (memo, nomes) => {
  // Sorted because the order of the owners is not under test; the expected names must be in sorted
  // order too.
  const donos = donosDoDocumento({ memo }, CADASTRADOS)
  expect(donos.map(({ nome }) => nome).sort()).toEqual(nomes)
})

// With documents on both sides the roots decide, so another branch is still the same owner. An
// owner without a name, or a text that names nobody known, never counts as someone else's money.
test.each([
  ['PAGTO PAPELARIA CENT', { nome: 'Malharia Boa Vista', documento: '11222333000181' }, true],
  ['PAGTO PAPELARIA CENT', { nome: 'Papelaria Central', documento: '45997418000153' }, false],
  ['PAGTO MALHARIA BOA', { nome: 'MBV', documento: '11222333000262' }, false],
  ['PAGTO MALHARIA BOA', {}, false],
  ['PAGTO JOSE', { nome: 'Malharia Boa Vista' }, false],
])('se "%s" paga a outro que não %o: %s', (memo, dono, deOutro) =>
  expect(ehDinheiroDeOutro({ memo }, dono, CADASTRADOS)).toBe(deOutro),
)

// "RITA COS" gives 4 + 3 = 7. A first name alone scores 0 unless it is the whole name, as with
// Ana.
test.each([
  ['PIX TRANSF RITA COS05/04', 'Rita Costa', 7],
  ['PIX TRANSF RITA C05/04', 'Rita Moura Costa', 4.5],
  ['PIX TRANSF RITA DE M COSTA', 'Rita de Moura Costa', 10],
  ['PIX TRANSF RITA LIMA', 'Rita Costa', 0],
  ['PIX TRANSF RITA', 'Rita Costa', 0],
  ['PIX ENVIADO ANA', 'Ana', 3],
])('"%s" traz de %s %d letras', (memo, nome, letras) =>
  expect(letrasDaPessoa(partesDoNome(nome), partesDoTexto(memo))).toBe(letras),
)
