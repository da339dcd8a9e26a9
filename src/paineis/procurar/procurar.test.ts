/*
 * Exercises the search from its smallest parts upwards: the distance between words, the terms
 * taken from a sentence, the ranking of tasks, and then the whole search over a small index. ACOES
 * and MENU are shared fixtures, so a changed label or synonym there can move the results of
 * several cases. The last tables cover the line that closes a group of results and which records
 * each person may search.
 */
import { describe, expect, test } from 'vitest'
import { termosDaBusca } from '@/comunicacao/ajuda/termos/termosDaBusca'
import { aUmaEdicao, distanciaDeEdicao, palavraParecida } from '@/data/texto/palavrasParecidas'
import { buscarNoSistema, fimDoGrupo } from './buscarNoSistema'
import { cadastrosPesquisaveis } from './cadastrosPesquisaveis'
import { ordenarAcoes } from './ordenarAcoes'
import { indiceDeTelas, telasParecidas } from './telasDaBusca'
import type { AcaoDaBusca, IndiceDaBusca, ItemDaBusca } from './tipos'

// Two neighbouring letters swapped ("csaa") cost one error, not two. The last two pairs are three
// edits apart with a maximum of 2, so the answer must still come out above the maximum.
test.each([
  ['casa', 'casa', 2, 0],
  ['casa', 'caso', 2, 1],
  ['casa', 'csaa', 2, 1],
  ['casa', 'casados', 2, 3],
  ['ferias', 'folhas', 2, 3],
])('de "%s" a "%s", com até %i, são %i', (a, b, maximo, distancia) => {
  expect(distanciaDeEdicao(a, b, maximo)).toBe(distancia)
})

// Three letters are too few to be forgiven anything, even when they begin the word. From five on,
// the typed text is also compared with the start of a longer word: "postp" is one letter away from
// "posto", the beginning of "postos".
test.each([
  ['fer', 'ferias', false],
  ['feria', 'ferias', true],
  ['funcionaros', 'funcionarios', true],
  // Cinco letras com um erro são o começo de uma palavra de doze.
  ['cotra', 'contratantes', true],
  ['postp', 'postos', true],
  ['pagar', 'postos', false],
])('"%s" parece "%s": %s', (busca, palavra, parece) => {
  expect(palavraParecida(busca, palavra)).toBe(parece)
})

test('uma letra a mais, a menos, trocada ou fora do lugar é um erro só', () => {
  // "taigo" lacks the h and also has two letters swapped, so it counts as two errors and is
  // refused, while "tiago" only lacks the h.
  expect(['tiago', 'thiagos', 'thiaog', 'taigo', 'thais'].map(nome => aUmaEdicao('thiago', nome))).toEqual([
    true,
    true,
    true,
    false,
    false,
  ])
})

describe('o que a pessoa quis dizer', () => {
  const digitados = (consulta: string) => termosDaBusca(consulta).map(({ digitado }) => digitado)

  // Filler such as "quero", "como" or "o" vanishes, accents are dropped, and an expression stays
  // together as one term. "mandar emb" already counts as "mandar embora", because the last word
  // may be unfinished.
  test.each([
    ['mandar embora o vigilante', ['mandar embora', 'vigilante']],
    ['quero mandar emb', ['mandar embora']],
    ['como dar férias', ['dar ferias']],
    ['a e o de', []],
    ['fazer a folha de ponto', ['folha de ponto']],
  ])('%s', (consulta, esperados) => expect(digitados(consulta)).toEqual(esperados))

  test('só a última palavra ainda se digita, e um espaço a acaba', () => {
    const ultimos = (consulta: string) => termosDaBusca(consulta).map(({ ultimo }) => ultimo)
    expect(ultimos('pagar boleto')).toEqual([false, true])
    expect(ultimos('pagar boleto ')).toEqual([false, false])
  })

  test('uma expressão vale pelos sinônimos dela', () => {
    expect(termosDaBusca('mandar embora')[0]!.alts).toContain('rescisao')
  })
})

/**
 * `resto` is spread last, so a case can override any default. Each task gets its own label as
 * `familia`, which keeps one from being taken for a sibling of another.
 */
const acao = (rotulo: string, procura = '', resto: Partial<AcaoDaBusca> = {}): AcaoDaBusca => ({
  id: rotulo,
  grupo: 'acoes',
  rotulo,
  apoio: '',
  caminho: '/app/x',
  chave: 'x',
  familia: rotulo,
  procura,
  rotulos: '',
  literal: '',
  perguntas: '',
  ...resto,
})

/** Bastantes para uma palavra poder ser rara. */
const ACOES = [
  acao('Desligar uma pessoa', 'demissão rescisão Colaboradores'),
  acao('Admitir uma pessoa', 'admissão Colaboradores'),
  acao('Dar férias a uma pessoa', 'descanso Férias'),
  acao('Cancelar férias', 'descanso Férias'),
  acao('Lançar um atestado', 'doença Atestados', { literal: 'a pessoa volta antes das férias' }),
  acao('Pagar uma conta', 'boleto Contas a Pagar'),
  ...Array.from({ length: 12 }, (_, i) => acao(`Tarefa ${i} de uma pessoa`, 'outra coisa')),
]
/**
 * Keeps the ranked order, so the first label is the best answer.
 */
const achadas = (consulta: string) => ordenarAcoes(ACOES, consulta).map(({ item }) => item.rotulo)

describe('as tarefas', () => {
  // "mandar embora" is nowhere in the text of the expected task: it has to get there through
  // synonyms such as "rescisao". "bo" is the unfinished start of "boleto".
  test.each([
    ['mandar embora', 'Desligar uma pessoa'],
    ['demitir funcionário', 'Desligar uma pessoa'],
    ['cancelar férias', 'Cancelar férias'],
    ['novo boleto', 'Pagar uma conta'],
    ['bo', 'Pagar uma conta'],
  ])('"%s" leva a "%s"', (consulta, rotulo) => expect(achadas(consulta)[0]).toBe(rotulo))

  test('quem só fala de férias nos passos fica atrás das que são disso', () => {
    // The sick-note task has the word only in `literal`. The comparison is exact, so with two
    // tasks that have it in the label, that one must be absent from the list altogether.
    expect(achadas('férias')).toEqual(['Dar férias a uma pessoa', 'Cancelar férias'])
  })

  test('letras soltas e palavras sem sentido não acham nada', () => expect(achadas('a de o')).toEqual([]))

  test('um espaço depois de duas letras acaba a palavra: fica a busca simples, sem nota', () => {
    // Without the space, "bo" is still being typed and may begin "boleto", which earns a score.
    // With it, whatever is found has score 0. The list can't be empty either: Math.max of nothing
    // is -Infinity, and the second line would fail.
    expect(ordenarAcoes(ACOES, 'bo')[0]!.nota).toBeGreaterThan(0)
    expect(Math.max(...ordenarAcoes(ACOES, 'bo ').map(({ nota }) => nota))).toBe(0)
  })
})

/**
 * "funcionarios" sits in two parts under different labels, and the last part has no title: the two
 * cases that indiceDeTelas treats apart.
 */
const MENU = [
  { title: 'Pessoas', items: [{ key: 'funcionarios', rotulo: 'Colaboradores' }] },
  {
    title: 'RH',
    items: [
      { key: 'ferias', rotulo: 'Férias' },
      { key: 'funcionarios', rotulo: 'Quadro de gente' },
    ],
  },
  { items: [{ key: 'dashboard', rotulo: 'Painel' }] },
]
const telas = indiceDeTelas(MENU)
/**
 * With `procura` empty, a person can be found by name alone.
 */
const pessoa = (nome: string): ItemDaBusca => ({ id: nome, rotulo: nome, caminho: `/app/${nome}`, procura: '' })
const indice: IndiceDaBusca = {
  telas,
  acoes: ACOES,
  cadastros: { pessoas: ['Thiago Prado', 'Maria Feriani', 'Rui Farias'].map(pessoa) },
}
/**
 * Reduces each group to its name and labels, so that the cases compare only what is shown and in
 * what order.
 */
const grupos = (consulta: string) =>
  buscarNoSistema(indice, consulta).map(({ grupo, itens }) => [grupo, itens.map(({ rotulo }) => rotulo)])

describe('a busca inteira', () => {
  test('a tela de duas partes do menu aparece uma vez, e também se acha pelas palavras da segunda', () => {
    expect(telas.map(({ rotulo, onde }) => [rotulo, onde])).toEqual([
      ['Colaboradores', 'Pessoas'],
      ['Férias', 'RH'],
      ['Painel', 'Início'],
    ])
    // "Quadro de gente" is the label from the second part. It survives only among the words of the
    // first entry, yet the result shows the first label.
    expect(grupos('quadro de gente')).toContainEqual(['telas', ['Colaboradores']])
  })

  test('telas, depois tarefas, depois registros', () => {
    // "feria" begins the surname Feriani, which is what brings the people group in after the other
    // two.
    expect(grupos('feria').map(([grupo]) => grupo)).toEqual(['telas', 'acoes', 'pessoas'])
  })

  test('um nome com uma letra trocada ainda acha a pessoa, se nada tem o que se digitou', () => {
    expect(grupos('tiago prado')).toEqual([['pessoas', ['Thiago Prado']]])
    // "Farias" is one letter away from "ferias", but screens and tasks already have the typed
    // word, so near names are not tried and no people group appears.
    expect(grupos('férias').map(([grupo]) => grupo)).toEqual(['telas', 'acoes'])
  })

  test('sem nada achado, as telas de nome parecido; sem nenhuma, nada', () => {
    expect(buscarNoSistema(indice, 'colaboradroes')).toMatchObject([
      { grupo: 'telas', parecidos: true, total: 1, itens: [{ rotulo: 'Colaboradores' }] },
    ])
    // "colab" is a true beginning of the label, so the screen is a plain match and the list of
    // similar ones stays empty.
    expect(telasParecidas(telas, 'colab').parecidos).toEqual([])
    expect(buscarNoSistema(indice, 'xyzzy')).toEqual([])
    expect(buscarNoSistema(indice, ' . ')).toEqual([])
  })
})

// The first button offers 5 and not 7: there are 12, but `teto` stops the group at 10 and 5 are
// already in view. Once expanded, the 2 left over need either a link to the full list or a
// narrower search. With everything in view there is no closing line.
test.each([
  ['telas', 12, 5, false, undefined, 'Ver mais 5 telas'],
  ['telas', 6, 5, false, undefined, 'Ver mais 1 tela'],
  ['pessoas', 8, 5, false, '/x', 'Ver mais 3'],
  ['telas', 12, 10, true, undefined, 'Mais 2 — refine a busca'],
  ['acoes', 12, 10, true, '/x', 'Ver todas na Central de Ajuda'],
  ['pessoas', 12, 10, true, '/x', 'Ver todas em Colaboradores'],
  ['pessoas', 5, 5, false, '/x', undefined],
] as const)('%s com %i, %i à vista: %s → %s', (grupo, total, mostrados, expandido, href, rotulo) => {
  expect(fimDoGrupo({ grupo, total, mostrados, expandido, href, teto: 10 })?.rotulo).toBe(rotulo)
})

describe('em que registros se procura', () => {
  // Someone who may do everything. Each case takes one permission away, so an empty result can be
  // blamed on that change alone.
  const quem = {
    role: 'RH' as string | null,
    podeAbrir: () => true,
    leColecao: () => true,
    leFichaCompleta: true,
    leDadosDaTela: () => true,
  }
  const tipos = (mudanca: Partial<typeof quem>) => Object.keys(cadastrosPesquisaveis({ ...quem, ...mudanca }))

  test.each([
    ['o cliente', { role: 'Cliente' }],
    ['o tablet', { role: 'Dispositivo' }],
    ['quem ainda não tem papel', { role: null }],
    ['quem não abre tela nenhuma', { podeAbrir: () => false }],
    ['quem não lê coleção nenhuma', { leColecao: () => false }],
  ])('%s não acha registros', (_, mudanca) => expect(tipos(mudanca)).toEqual([]))

  test('sem as fichas inteiras, procura no quadro; sem os dados das faturas, não as procura', () => {
    // Losing the full records does not remove people from the search; it only changes the
    // collection they are read from.
    expect(cadastrosPesquisaveis({ ...quem, leFichaCompleta: false }).pessoas?.colecao).toBe('funcionarios_quadro')
    expect(tipos({ leDadosDaTela: () => false })).toEqual(['pessoas', 'postos', 'clientes', 'contratos'])
  })

  test('as faturas abrem na tela que a pessoa tem', () => {
    // Opens a single screen at a time, so the destination has to follow whichever invoice screen
    // is allowed.
    const destino = (aberta: string) =>
      cadastrosPesquisaveis({ ...quem, podeAbrir: (t: string) => t === aberta }).faturas
    expect(destino('faturamento-faturas')?.destino).toBe('faturamento-faturas')
    expect(destino('faturas')?.destino).toBe('faturas')
  })
})
