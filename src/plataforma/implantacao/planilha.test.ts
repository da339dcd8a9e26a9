/*
 * Checks how a spreadsheet becomes items of a list question, going from single cells to column
 * matching, whole rows and two people sending the same sheet. A shared context supplies the
 * companies, another list and a fixed id, and cases override the parts they need. Two cases use
 * the real 'funcionarios' question, so changes to its column titles show up here.
 */
import { expect, test } from 'vitest'
import { campo, opcoes, quando } from './perguntas/construtores'
import {
  type ContextoDaPlanilha,
  chaveDoItem,
  colunasDaPlanilha,
  idsDasLinhas,
  importarLinhasDaLista,
  valorDaCelula,
} from './planilha'
import { perguntaPorId } from './questionario'
import { juntarRespostas } from './responder/juntarRespostas'
import type { ItemDaResposta, PerguntaDaImplantacao, TipoDeCampo } from './tipos'

/**
 * 'c1' and 'c2' share a name, so only their documents tell them apart; 'c3' has no document, so
 * only its name can find it. 'e2' has letters in its CNPJ, so comparing digits alone would not
 * match it.
 */
const CONTEXTO: ContextoDaPlanilha = {
  existentes: [],
  empresas: [
    { id: 'e1', cnpj: '01222333000107', nome: 'Alfa Serviços' },
    { id: 'e2', cnpj: '12ABC34501DE35', nome: 'Beta' },
  ],
  listas: {
    clientes: [
      { id: 'c1', nome: 'Condomínio Sol', documento: '00222333000141' },
      { id: 'c2', nome: 'Condomínio Sol', documento: '52998224725' },
      { id: 'c3', nome: 'Lua', documento: '' },
    ],
  },
  novoId: () => 'novo',
}

const ler = (tipo: TipoDeCampo, celula: string | number) =>
  valorDaCelula(
    campo('c', 'C', tipo, {
      lista: 'clientes',
      opcoes: opcoes(['laboral', 'Dos empregados'], ['patronal', 'Das empresas']),
    }),
    celula,
    CONTEXTO,
  )

// Numeric cells lose leading zeros: 2998224725 has 10 of 11 digits and gets one back, and
// 222333000141 gets two to reach the 14 of 'c1'. At most three are restored, so '1234567', four
// short of a CPF, stays as written for later validation to refuse.
test.each<[TipoDeCampo, string | number, string]>([
  ['cpf', 2998224725, '02998224725'],
  ['cpf', '1234567', '1234567'],
  ['cep', 1310100, '01310100'],
  ['simNao', 'X', 'sim'],
  ['simNao', 'NÃO', 'nao'],
  ['simNao', 'true', 'sim'],
  ['escolha', 'dos Empregados', 'laboral'],
  ['empresa', 'ALFA SERVICOS', 'e1'],
  ['empresa', 1222333000107, 'e1'],
  ['empresa', '12.abc.345/01de-35', 'e2'],
  ['itemDaLista', 222333000141, 'c1'],
  ['itemDaLista', '529.982.247-25', 'c2'],
  ['itemDaLista', 'lua ', 'c3'],
  ['dinheiro', 1500.5, '1500,5'],
])('a célula de %s com %j diz %j', (tipo, celula, valor) => expect(ler(tipo, celula)).toEqual({ valor }))

test.each<[TipoDeCampo, string, string]>([
  ['simNao', 'talvez', 'Use Sim ou Não.'],
  ['escolha', 'outro', 'Use uma destas: Dos empregados, Das empresas.'],
  ['empresa', 'Gama', 'Empresa não encontrada: responda primeiro as empresas do grupo e use a razão social ou o CNPJ.'],
  ['itemDaLista', ' Condomínio Sol', 'Há mais de um "Condomínio Sol" na outra lista: deixe os nomes diferentes.'],
  ['itemDaLista', 'Marte', '"Marte" não está na outra lista. Cadastre antes ou confira o nome.'],
])('a célula de %s com %j é recusada', (tipo, celula, erro) => expect(ler(tipo, celula)).toEqual({ erro }))

/**
 * 'vale' is required but hidden unless 'temVale' is 'sim'. No 'maximo' is set, so the default of
 * 50 items applies.
 */
const PESSOAS: PerguntaDaImplantacao = {
  id: 'pessoas',
  setor: 'dp',
  titulo: 'Pessoas',
  forma: 'lista',
  item: { tituloDoItem: 'nome' },
  campos: [
    campo('nome', 'Nome completo', 'texto', { obrigatorio: true, naPlanilha: ['Funcionário'] }),
    campo('cpf', 'CPF', 'cpf'),
    campo('salario', 'Salário', 'dinheiro'),
    campo('temVale', 'Tem vale?', 'simNao', { obrigatorio: true }),
    campo('vale', 'Valor do vale', 'dinheiro', { obrigatorio: true, mostrarSe: quando('temVale', 'sim') }),
  ],
}

test('a coluna se acha pelo rótulo, pelo id ou por outro nome; de duas com o mesmo campo, fica a do rótulo', () => {
  // 'FUNCIONARIO *' is an alternative name of 'nome', but labels are tried first, so 'Nome
  // Completo' takes the field. The last column has that same title and loses because the first one
  // found wins.
  const titulos = ['FUNCIONARIO *', 'salario', 'Nome Completo', '', 'Tem vale', 2026, 'C.P.F.', 'Nome completo']
  const campos = [undefined, 'salario', 'nome', undefined, 'temVale', undefined, 'cpf', undefined]
  expect(colunasDaPlanilha(PESSOAS, titulos)).toEqual(campos)
  expect(colunasDaPlanilha(PESSOAS, titulos.slice(0, 2))).toEqual(['nome', 'salario'])
})

test('a lista de funcionários entra como o programa de folha a dá', () => {
  const pergunta = perguntaPorId('funcionarios')!
  // 'Funcionário' holds a code here, 17, and 'Nome do Funcionário' the name, so matching the wrong
  // column would import a number as the person's name.
  const lista = [
    [
      'Filial',
      'Cód.',
      'Funcionário',
      'Nome do Funcionário',
      'C.P.F.',
      'Dt. Nasc.',
      'Dt. Admissão',
      'Função',
      'Centro de Custo',
      'Depto.',
      'Tipo de Contrato',
      'Salário Base',
    ],
    [
      'Beta',
      17,
      17,
      'Ana Lima',
      52998224725,
      '05/03/1990',
      '01/02/2024',
      'Porteira',
      'CC 12',
      'Portaria',
      'CLT',
      2150.4,
    ],
  ]
  const { boas, erros, faltamColunas, colunasIgnoradas } = importarLinhasDaLista(
    pergunta,
    lista[0]!,
    lista.slice(1),
    CONTEXTO,
  )
  expect({ erros, faltamColunas, colunasIgnoradas }).toEqual({
    erros: [],
    faltamColunas: [],
    colunasIgnoradas: ['Cód.', 'Funcionário', 'Centro de Custo'],
  })
  expect(boas[0]?.valores).toMatchObject({
    nome: 'Ana Lima',
    empresa: 'e2',
    admissao: '2024-02-01',
    setor: 'Portaria',
    salario: '2.150,40',
  })
})

test('da lista do programa de folha não entra quem já saiu, e de quem voltou entra o contrato de agora', () => {
  const titulos = ['Nome', 'CPF', 'Empresa', 'Cargo', 'Admissão', 'Dt. Demissão', 'Situação', 'Vínculo', 'Salário']
  const linha = (nome: string, cpf: string, admissao: string, saida: string, situacao: string, salario: number) => [
    ...[nome, cpf, 'Beta', 'Porteira', admissao, saida, situacao, 'CLT'],
    salario,
  ]
  const { boas, erros, repetidas } = importarLinhasDaLista(
    perguntaPorId('funcionarios')!,
    titulos,
    [
      linha('Ana Lima', '52998224725', '01/02/2019', '10/03/2021', 'Demitido', 1200),
      linha('Caio Reis', '', '01/02/2019', '', 'Demitido', 1200),
      linha('Ana Lima', '52998224725', '01/02/2024', '', 'Trabalhando', 2150.4),
      linha('Bia Melo', '', '01/02/2024', '', 'Férias', 2000),
    ],
    CONTEXTO,
  )
  expect(boas.map(({ valores }) => [valores.nome, valores.admissao, valores.salario])).toEqual([
    ['Ana Lima', '2024-02-01', '2.150,40'],
  ])
  // Ana's old row is left out before its key is recorded, so her current row with the same CPF is
  // not a repeat.
  expect(repetidas).toEqual([])
  // Row 5 comes first because left-out rows are appended after the correctable ones. Caio lacks a
  // CPF too, but a left-out row is not read further; Bia, on 'Férias', is read and so fails.
  expect(erros).toEqual([
    { linha: 5, mensagem: 'Falta: CPF.' },
    { linha: 2, mensagem: 'Fica de fora: já saiu, em 10/03/2021.' },
    { linha: 3, mensagem: 'Fica de fora: já saiu: a planilha diz “Demitido”.' },
  ])
})

test('cada linha vira um item ou diz por que não', () => {
  const cabecalhos = ['Nome completo', 'CPF', 'Salário', 'Tem vale?', 'Valor do vale', 'Time']
  // These are sheet rows 2 to 10, as the header is row 1. The blank row 3 is not counted, which
  // gives a total of 8: two good, four wrong and two repeated.
  const linhas = [
    ['Ana', 52998224725, '1.500', 'sim', 200.5, 'Azul'],
    ['', ' ', '', '', '', ''],
    ['Ana de novo', '529.982.247-25', '', 'não', '', ''],
    ['Bia', '', '', 'talvez', 'x', ''],
    ['Caio', '123', 'muito', 'não', '', ''],
    ['Davi', '', '', 'sim', '', ''],
    ['', '', 2000, 'não', 'escondido', ''],
    ['Eva', '', '', 'não', 'escondido', ''],
    ['Já Estava', '', '', 'não', '', ''],
  ]
  // The first item must equal 'Já Estava' despite case, accent and double space. The blank one has
  // an empty key, which must not turn other rows into repeats.
  const existentes = [
    { _id: 'velho', valores: { nome: 'ja  estava' } },
    { _id: 'branco', valores: {} },
  ]
  // Row 5 reports 'talvez' alone: an unreadable cell ends the row before 'x' is validated as
  // money. In rows 8 and 9 'escondido' is dropped without an error because 'vale' is hidden.
  expect(importarLinhasDaLista(PESSOAS, cabecalhos, linhas, { ...CONTEXTO, existentes })).toEqual({
    boas: [
      {
        _id: 'novo',
        valores: { nome: 'Ana', cpf: '52998224725', salario: '1.500,00', temVale: 'sim', vale: '200,50' },
      },
      { _id: 'novo', valores: { nome: 'Eva', temVale: 'nao' } },
    ],
    erros: [
      { linha: 5, campo: 'temVale', coluna: 'Tem vale?', mensagem: 'Use Sim ou Não.' },
      { linha: 6, campo: 'cpf', coluna: 'CPF', mensagem: expect.stringContaining('11 números') },
      { linha: 6, campo: 'salario', coluna: 'Salário', mensagem: expect.stringContaining('reais') },
      { linha: 7, mensagem: 'Falta: Valor do vale.' },
      { linha: 8, mensagem: 'Falta: Nome completo.' },
    ],
    repetidas: [4, 10],
    colunasIgnoradas: ['Time'],
    faltamColunas: [],
    total: 8,
  })
})

test('a lista cheia recusa o resto, mas uma linha repetida continua só repetida', () => {
  // 48 existing items leave room for two, Ana and Bia. Caio is over the limit, while the second
  // Ana is recognised as a repeat before the limit is checked.
  const existentes = Array.from({ length: 48 }, (_, i) => ({ _id: `i${i}`, valores: { nome: `Pessoa ${i}` } }))
  const linhas = ['Ana', 'Bia', 'Caio', 'Ana'].map(nome => [nome, 'n'])
  const { boas, erros, repetidas, faltamColunas } = importarLinhasDaLista(
    PESSOAS,
    ['Nome completo', 'Tem vale?'],
    linhas,
    {
      ...CONTEXTO,
      existentes,
    },
  )
  expect(boas.map(({ valores }) => valores.nome)).toEqual(['Ana', 'Bia'])
  expect(erros).toEqual([{ linha: 4, mensagem: 'Passou do máximo de 50 itens desta lista.' }])
  expect(repetidas).toEqual([5])
  expect(faltamColunas).toEqual([])
  // Missing columns are reported even with no rows. 'Valor do vale' is not among them, since it is
  // required only conditionally.
  expect(importarLinhasDaLista(PESSOAS, ['Nome completo'], [], CONTEXTO).faltamColunas).toEqual(['Tem vale?'])
})

test('duas pessoas mandam a mesma planilha ao mesmo tempo: cada linha fica uma vez só na lista', () => {
  const cabecalhos = ['Nome completo', 'Tem vale?']
  const linhas = [
    ['Ana', 'n'],
    ['Bia', 'n'],
  ]
  const importar = (existentes: ContextoDaPlanilha['existentes']) =>
    importarLinhasDaLista(PESSOAS, cabecalhos, linhas, { ...CONTEXTO, existentes, novoId: idsDasLinhas(existentes) })
  const comoResposta = (itens: ItemDaResposta<string>[]) => ({
    rascunho: { forma: 'lista' as const, itens },
    naoSei: false,
    nota: '',
  })
  const [dela, dele] = [importar([]).boas, importar([]).boas]
  // Both senders start from the same empty answer. Their ids are computed from the row contents
  // and so match, which lets the merge keep two items, not four.
  const junta = juntarRespostas(PESSOAS, comoResposta([]), comoResposta(dela), comoResposta(dele))
  expect(junta).toMatchObject({ disputada: false, rascunho: { itens: dele } })
  expect(junta.rascunho).toHaveProperty('itens.length', 2)
  // A Ana que se corrigiu guarda o id dela: a de agora é outra.
  const [nova] = importar([{ _id: dela[0]!._id, valores: { nome: 'Ana Lima' } }]).boas
  // The corrected item has another key, so 'Ana' is imported again; the id her row would get is
  // already taken, so a fresh one is made.
  expect(nova).toMatchObject({ valores: { nome: 'Ana' } })
  expect(nova!._id).not.toBe(dela[0]!._id)
})

test('dois postos de mesmo nome em clientes diferentes não são o mesmo', () => {
  const postos = {
    campos: [campo('nome', 'Nome', 'texto'), campo('cliente', 'Cliente', 'itemDaLista')],
    item: { tituloDoItem: 'nome', identidade: ['cliente', 'nome'] },
  }
  // Neither post has a document, so the key comes from 'identidade'; with the name alone the two
  // would collide.
  const chave = (cliente: string) => chaveDoItem(postos, { nome: 'Portaria', cliente })
  expect(chave('c1')).not.toBe(chave('c2'))
  // An empty key means there is nothing to compare, and the import does not treat it as a repeat.
  expect(chaveDoItem(postos, {})).toBe('')
})
