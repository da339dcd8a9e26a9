/*
 * Checks the question table as data and then the values it produces for the registry. The first
 * tests compare perguntasDaImplantacao with the areas, the spreadsheet columns and
 * destinosDasPerguntas, so a question added on one side alone fails here. The later ones send
 * sample answers through preencher, which calls camposDoCadastro with a fixed month and one known
 * record and flattens the result into a single object to compare.
 */
import { expect, test } from 'vitest'
import { camposDoCadastro, destinosDasPerguntas } from './destinos'
import { colunasDaPlanilha } from './planilha'
import { areaProtegida, perguntaPorId, perguntasDaArea, perguntasDaImplantacao } from './questionario'
import { perguntaObrigatoria } from './respostas'
import { areasDaImplantacao, type Valores } from './tipos'

test('cada pergunta tem um id só dela, e as áreas vêm na ordem', () => {
  const ids = perguntasDaImplantacao.map(({ id }) => id)
  expect(new Set(ids).size).toBe(ids.length)
  // A Set keeps the order of first appearance, so an area with no question, or one out of place,
  // breaks this equality.
  expect([...new Set(perguntasDaImplantacao.map(({ setor }) => setor))]).toEqual(areasDaImplantacao.map(({ id }) => id))
  expect(perguntaPorId('empresas')).toMatchObject({ setor: 'empresas', forma: 'lista' })
  expect(perguntaPorId('nenhuma')).toBeNull()
  expect(perguntasDaArea('fiscal').map(({ id }) => id)).toEqual(['contador', 'tributos'])
})

test('só a área sem CPF nem dinheiro abre sem o código', () =>
  expect(areasDaImplantacao.filter(({ id }) => areaProtegida(id)).map(({ id }) => id)).toEqual([
    'financeiro',
    'dp',
    'operacao',
  ]))

test('só a caixinha e os e-mails de cobrança podem ficar sem resposta', () =>
  expect(perguntasDaImplantacao.filter(pergunta => !perguntaObrigatoria(pergunta)).map(({ id }) => id)).toEqual([
    'caixinha',
    'cobranca',
  ]))

test.each(perguntasDaImplantacao)('$id se sustenta: condições, listas, opções, colunas e destino', pergunta => {
  const { id, campos, forma, item } = pergunta
  const ids = campos.map(campo => campo.id)
  expect(new Set(ids).size).toBe(ids.length)
  for (const { mostrarSe, tipo, lista, opcoes } of campos) {
    if (mostrarSe) expect(ids).toContain(mostrarSe.campo)
    if (tipo === 'itemDaLista') expect(perguntaPorId(lista ?? '')).toMatchObject({ forma: 'lista' })
    if (tipo === 'escolha') expect(opcoes?.length).toBeGreaterThan(1)
    // Uma célula de "12%" chega como 0,12.
    if (forma === 'lista') expect(tipo).not.toBe('percentual')
  }
  // A list needs `item` and a single answer must not have one; the title and identity it names
  // have to be fields of the same question.
  expect(Boolean(item)).toBe(forma === 'lista')
  if (item) expect(ids).toEqual(expect.arrayContaining([item.tituloDoItem, ...(item.identidade ?? [])]))
  // The labels, used as column headers, must lead back to the field ids in the same order, so a
  // label that cannot be matched to its own field fails here.
  expect(
    colunasDaPlanilha(
      pergunta,
      campos.map(({ rotulo }) => rotulo),
    ),
  ).toEqual(ids)

  // A question without an entry ends up with no used fields, so it passes only if it has no fields
  // of its own.
  const { registro, campos: doCadastro = {} } = destinosDasPerguntas[id] ?? {}
  const escolhe = typeof registro === 'object' ? [registro.escolhidoEm] : []
  const usados = Object.values(doCadastro).flatMap(origem => (typeof origem === 'string' ? origem : origem.de))
  // Equality works both ways: a field that goes nowhere fails, and so does a destination that
  // reads a field the question lacks.
  expect(new Set([...usados, ...escolhe])).toEqual(new Set(ids))
})

// Catches the entry left behind when a question is renamed or removed.
test('toda linha da tabela de destinos é de uma pergunta', () =>
  expect(Object.keys(destinosDasPerguntas).filter(id => !perguntaPorId(id))).toEqual([]))

/**
 * Only c1 resolves to a record, so any other item id plays the part of a record that does not
 * exist. The fixed month keeps the results independent of the clock.
 */
const preencher = (id: string, valores: Valores, empresaId?: string) => {
  const campos = camposDoCadastro(perguntaPorId(id)!, valores, {
    registroDe: itemId => ({ c1: 'cliente-7' })[itemId],
    mesAtual: '2026-12',
    empresaId,
  })
  // The comEle entries come after the field they accompany, so on a repeated key theirs would win.
  return Object.fromEntries(
    campos.flatMap(({ campo, valor, comEle = {} }) => [[campo, valor], ...Object.entries(comEle)]),
  )
}

test('o que se respondeu entra no cadastro na forma dele', () => {
  const endereco = { cep: '20040002', logradouro: 'Rua A', numero: '10', cidade: 'Recife', uf: 'PE' }
  expect(preencher('empresas', { nome: 'Alfa', cnpj: '11222333000181', ...endereco })).toEqual({
    nome: 'Alfa',
    cnpj: '11.222.333/0001-81',
    enderecoPartes: {
      cep: '20040002',
      logradouro: 'Rua A',
      numero: '10',
      complemento: '',
      bairro: '',
      municipio: 'Recife',
      uf: 'PE',
      ibge: '',
    },
    endereco: 'Rua A, 10 — Recife/PE, 20040-002',
  })
  expect(preencher('postos', { nome: 'Portaria', cliente: 'c1', ...endereco })).toMatchObject({
    clienteId: 'cliente-7',
    uf: 'PE',
    municipio: 'Recife',
    endereco: { cep: '20040-002', origem: 'digitado' },
  })
  // A person's CPF goes into the same cnpj field, formatted, and tipoPessoa tells the two apart.
  expect(preencher('clientes', { nome: 'Bia', pessoa: 'PF', cpf: '52998224725' })).toEqual({
    nome: 'Bia',
    tipoPessoa: 'PF',
    cnpj: '529.982.247-25',
  })
  // Here the CNPJ stays as bare digits, unlike in empresas, and the text of municipalities is
  // split at the commas and trimmed.
  expect(preencher('sindicatos', { cnpj: '11222333000181', uf: 'RJ', municipios: 'Niterói, Maricá' })).toEqual({
    cnpj: '11222333000181',
    base: { uf: 'RJ', municipios: ['Niterói', 'Maricá'] },
  })
  // Line breaks and commas both separate names; after upper-casing, "RH" and "rh" are the same
  // name and only one stays.
  expect(preencher('setores', { nomes: 'Operação\nRH, rh' })).toEqual({ departamentos: ['OPERAÇÃO', 'RH'] })
  const efetivo = { posto: 'c1', funcao: 'Vigia', quantidade: 2, escala: '12x36', entrada: '07:00', saida: '19:00' }
  expect(preencher('efetivo', efetivo)).toEqual({
    funcao: 'Vigia',
    quantidade: 2,
    escala: '12x36',
    horaInicio: '07:00',
    horaFim: '19:00',
    horario: '12x36 · 07:00 às 19:00',
  })
  expect(preencher('cobranca', { cliente: 'c1', emails: ['a@exemplo.com'] })).toEqual({
    'contatosPorSetor.financeiro.contatos': [{ email: 'a@exemplo.com' }],
  })
})

test('por empresa, os ajustes do DP ficam sob o id dela, e o dia de pagamento vale do mês em que entra', () => {
  // "Não" is stored as false, while "não sei" writes nothing, so doubt is never recorded as a
  // refusal.
  expect(preencher('alimentacao', { inscrita: 'nao' }, 'e9')).toEqual({ 'patPorEmpresa.e9': false })
  expect(preencher('alimentacao', { inscrita: 'naoSei' }, 'e9')).toEqual({})
  expect(
    preencher('pagamento', { forma: 'diaUtil', diaUtil: 5, temAdiantamento: true, diaDoAdiantamento: 20 }, 'e9'),
  ).toEqual({
    aPartirDe: '2026-12',
    salario: { forma: 'diaUtil', n: 5 },
    adiantamento: { dia: 20 },
  })
})

test('o vazio, o pela metade e o que cita um registro que não existe não entram', () => {
  // The unknown c2 drops only clienteId; the rest of the answer still goes in.
  expect(preencher('postos', { nome: 'Portaria', cliente: 'c2' })).toEqual({ nome: 'Portaria' })
  // Zero is a valid balance: what holds it back is the missing day, as the next case shows with
  // the same 0.
  expect(preencher('saldo', { valor: 0 })).toEqual({})
  expect(preencher('saldo', { valor: 0, dia: '2026-12-01' })).toEqual({
    saldoDeCaixa: { valorCentavos: 0, em: '2026-12-01' },
  })
  // A false is not treated alike everywhere: here it writes nothing, and in pagamentos it is
  // stored as false.
  expect(preencher('esocial', { jaEnvia: false }, 'e9')).toEqual({})
  expect(preencher('pagamentos', { outraPessoaAprova: false })).toEqual({ 'compras.quemLancaNaoAprova': false })
})
