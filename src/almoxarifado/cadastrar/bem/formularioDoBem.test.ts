/*
 * Pins down the rules of the registration form and its attachments through their pure functions,
 * with no screen or server. Most cases start from valid data and change one thing, so the expected
 * result shows that rule alone.
 */
import { expect, test } from 'vitest'
import { tipoDoAnexo, validarAnexo } from './anexos'
import {
  camposDoAtivo,
  especificacoesDoBem,
  lerSeries,
  pendenciasDoCadastro,
  valoresDoFormulario,
} from './formularioDoBem'

// Serials are compared without case or hyphen, so `a1` repeats `A-1`, and the message quotes the
// later spelling. Blank lines do not count: the last case has 2 serials for 3 units.
test.each([
  ['repetidas com outra escrita', 'A-1\r\nB-2\r\na1\n', 3, 'A série a1 está repetida no lote.'],
  ['demais', '1\n2\n3\n4\n5', 3, 'São 5 séries para 3 bens.'],
  ['de menos, que é permitido', 'A-1\n\nB-2', 3, null],
])('séries %s', (_, texto, quantidade, erro) => expect(lerSeries(texto, quantidade).erro).toBe(erro))

/**
 * The defaults describe a registration with nothing pending. The fixed date keeps the "today" and
 * "tomorrow" cases stable.
 */
const pendencias = (campos: object, sobre: object = {}) =>
  pendenciasDoCadastro(
    { ...valoresDoFormulario(null), ...campos },
    {
      categoria: 'Rádio HT',
      consumo: false,
      editando: false,
      quantidade: 1,
      textoSeries: '',
      agoraISO: '2026-12-27',
      ...sobre,
    },
  ).map(({ etapa, texto }) => [etapa, texto])

// When editing, quantity 0 and an unchosen post raise nothing, though both belong to registration.
test.each([
  ['tudo certo', {}, {}, []],
  ['comprado hoje', { dataAquisicao: '2026-12-27' }, {}, []],
  ['sem tipo', {}, { categoria: '' }, [['oque', 'Escolha ou digite o tipo do equipamento.']]],
  ['comprado amanhã', { dataAquisicao: '2026-12-28' }, {}, [['compra', 'A data da compra está no futuro.']]],
  ['meia unidade', {}, { quantidade: 1.5 }, [['oque', 'A quantidade vai de 1 a 200.']]],
  ['num posto que ninguém escolheu', { destinoTipo: 'posto' }, {}, [['lugar', 'Escolha o posto onde o bem está.']]],
  ['ao editar, o lugar não conta', { destinoTipo: 'posto' }, { editando: true, quantidade: 0 }, []],
])('%s', (_, campos, sobre, faltam) => expect(pendencias(campos, sobre)).toEqual(faltam))

test('o que é de consumo vai para o almoxarifado', () =>
  expect(pendencias({}, { categoria: 'Saco de lixo', consumo: true })[0]?.[1]).toMatch(
    /^Saco de lixo é material de consumo/,
  ))

test('só fica o dono que a propriedade pede; o campo próprio do bem não vai para a ficha técnica', () => {
  const form = {
    ...valoresDoFormulario(null),
    marca: ' Sony ',
    clienteProprietarioId: 'c1',
    locador: 'Aluga Já',
    propriedade: 'locado' as const,
    preventivaCadaDias: 0,
  }
  // `campoNativo` sends the value typed under `fid` to the equipment's own `fidelidadeAte` field.
  const fidelidade = {
    chave: 'fid',
    rotulo: 'Fidelidade',
    tipo: 'data' as const,
    campoNativo: 'fidelidadeAte' as const,
  }
  // Covers trimming (` Ouro ` becomes `Ouro`) and the empty `cor`, which is left out.
  const campos = camposDoAtivo(form, 'Linha telefônica', { plano: ' Ouro ', fid: '2027-01-01', cor: '' }, [fidelidade])
  expect(campos).toMatchObject({
    marca: 'Sony',
    clienteProprietarioId: null,
    locador: 'Aluga Já',
    preventivaCadaDias: null,
    especificacoes: { plano: 'Ouro' },
    fidelidadeAte: '2027-01-01',
  })
  const ativo = { id: 'a', patrimonio: 'PAT-1', ...campos }
  // The way back: `fid` is read again from `fidelidadeAte`, so editing shows what was saved.
  expect(especificacoesDoBem(ativo, [fidelidade])).toEqual({ plano: 'Ouro', fid: '2027-01-01' })
})

// Matches may fall inside a word: `conforme` contains `nf`, which gives `nota`.
test.each([
  ['conforme-entrega.pdf', 'nota'],
  ['Laudo de calibração.pdf', 'laudo'],
  ['Apólice.pdf', 'apolice'],
  ['foto.HEIC', 'foto'],
  ['planta.pdf', 'outro'],
])('%s é um anexo do tipo %s', (nome, tipo) => expect(tipoDoAnexo(nome)).toBe(tipo))

test.each([
  ['vazio', { size: 0 }, /vazio/],
  ['grande demais', { size: 16 * 1024 * 1024 }, /^O arquivo tem 16.* e o limite é 15 MB/],
  ['um documento do Word', { type: 'application/msword' }, /^Aceito PDF e imagem/],
  ['uma foto sem tipo', { type: '', name: 'foto.HEIC' }, null],
])('o arquivo %s', (_, campos, recusa) => {
  // The base is an accepted PDF, so a refusal comes from the overridden field.
  const problema = validarAnexo({ name: 'a.pdf', size: 10, type: 'application/pdf', ...campos })
  if (recusa) expect(problema).toMatch(recusa)
  else expect(problema).toBeNull()
})
