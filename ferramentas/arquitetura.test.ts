/*
 * Holds the source tree to its structural rules by reading it as text, without running it. On
 * load, the sources under `nuvem` and `src` go into `TEXTOS`, keyed by a path with a leading
 * slash, and `MODULOS` derives the imports of each file from them, keyed without that slash. Some
 * tests put a condition over those imports, others search the raw text with patterns, and one
 * walks the syntax tree. Offenders are gathered in lists, so that a failure names them.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, matchesGlob, resolve } from 'node:path/posix'
import { type ESTree, parseSync, Visitor } from 'vite'
import { expect, test } from 'vitest'
import { catalogoDeAcoes } from '@/sessao/permissoes/acoes'
import { secoesDoMenu } from '@/sessao/permissoes/registro'

interface Importacao {
  alvo: string
  /**
   * True for `import type`, `export type` and `typeof import()`. `import { type A }` still counts
   * as a value import, because the pattern looks for the word right after the keyword.
   */
  soTipos: boolean
  /** Só baixada quando alguém precisa dela. */
  adiada: boolean
}

/**
 * Slashes are made equal before the filters run, because those and the prefixes further down
 * expect `/`. Sorting keeps reported lists in the same order whatever the disk returns.
 */
const TEXTOS = Object.fromEntries(
  ['nuvem', 'src']
    .flatMap(pasta => readdirSync(pasta, { recursive: true, encoding: 'utf8' }).map(nome => `${pasta}/${nome}`))
    .map(arquivo => arquivo.replaceAll('\\', '/'))
    .filter(
      arquivo =>
        /\.tsx?$/.test(arquivo) && !/\.(test|percurso|medida)\.|\/paraTestes\.ts$|^src\/simulacoes\//.test(arquivo),
    )
    .sort()
    .map(arquivo => [`/${arquivo}`, readFileSync(arquivo, 'utf8')]),
)
const COM_FROM = /^(?:import|export)\s+(type\s)?[^'"`;]*?\sfrom\s+'((?:\.|@\/|@nuvem\/)[^']+)'/gm
const SEM_FROM = /^import\s+'((?:\.|@\/|@nuvem\/)[^']+)'/gm
const ADIADA = /(typeof )?\bimport\(\s*'((?:\.|@\/|@nuvem\/)[^']+)'/g

function alvoDe(arquivo: string, escrito: string): string {
  const caminho = escrito.startsWith('@')
    ? escrito.replace('@/', 'src/').replace('@', '')
    : join(dirname(arquivo), escrito)
  // Tried as written, then with each extension. A target that was not read, such as a style sheet,
  // keeps its bare path and has no entry in `MODULOS`.
  return [caminho, `${caminho}.ts`, `${caminho}.tsx`].find(c => `/${c}` in TEXTOS) ?? caminho
}

function importacoesDe(arquivo: string, texto: string): Importacao[] {
  const importacao = (de: string, { soTipos = false, adiada = false } = {}) => ({
    alvo: alvoDe(arquivo, de),
    soTipos,
    adiada,
  })
  return [
    ...[...texto.matchAll(COM_FROM)].map(([, tipo, de]) => importacao(de!, { soTipos: !!tipo })),
    ...[...texto.matchAll(SEM_FROM)].map(([, de]) => importacao(de!)),
    ...[...texto.matchAll(ADIADA)].map(([, tipo, de]) => importacao(de!, { soTipos: !!tipo, adiada: true })),
  ]
}

const MODULOS = new Map(
  Object.entries(TEXTOS).map(([caminho, texto]) => [caminho.slice(1), importacoesDe(caminho.slice(1), texto)]),
)

/** De baixo para cima: cada andar usa os de baixo. */
const ANDARES: readonly [comeco: string, andar: number][] = [
  ['nuvem/comum/', 0],
  ['nuvem/cliente/', 1],
  ['src/sessao/', 2],
  ['src/data/', 3],
  ['src/shell/', 4],
  ['src/', 5],
]
/**
 * The first matching prefix wins, so `src/` has to stay last: placed earlier, it would swallow
 * `src/sessao/`, `src/data/` and `src/shell/`.
 */
const andarDe = (arquivo: string) => ANDARES.find(([comeco]) => arquivo.startsWith(comeco))?.[1]
const ehDoServidor = (arquivo: string) => /\/(servidor|demonstracao)[/.]/.test(arquivo)

/**
 * Type imports are exempt, deferred ones are not. Each import gives its own entry, so a file that
 * reaches the same target twice counts twice.
 */
const violacoes = (proibida: (de: string, para: string) => boolean): string[] =>
  [...MODULOS].flatMap(([de, importacoes]) =>
    importacoes.filter(i => !i.soTipos && proibida(de, i.alvo)).map(i => `${de} → ${i.alvo}`),
  )

/** O portão das leituras consulta a mesma tabela que o servidor, e ela se acha sozinha nas salas. */
const SOBE_DE_PROPOSITO = ['src/data/leituras/portao.ts → src/acesso.ts']

test('nenhum arquivo se confunde com outro num disco que não distingue maiúsculas', () => {
  const semMaiusculas = (arquivo: string) => arquivo.replace(/\.tsx?$/, '').toLowerCase()
  const caminhos = Object.keys(TEXTOS).map(semMaiusculas)
  // Keeps a path when an equal one came earlier. `X.ts` and `x.tsx` also clash, since the
  // extension is dropped before comparing.
  expect(Object.keys(TEXTOS).filter((_, i) => caminhos.indexOf(caminhos[i]!) !== i)).toEqual([])
})

test('nenhum andar importa dos de cima, nem um tipo', () => {
  const subidas = [...MODULOS].flatMap(([de, importacoes]) =>
    importacoes
      .filter(({ alvo }) => (andarDe(alvo) ?? 0) > (andarDe(de) ?? Infinity))
      .map(({ alvo }) => `${de} → ${alvo}`),
  )
  expect(subidas).toEqual(SOBE_DE_PROPOSITO)
})

test('do servidor e dos dados de exemplo, a página só conhece os tipos', () => {
  expect(violacoes((de, para) => !ehDoServidor(de) && ehDoServidor(para))).toEqual([])
})

const salaDe = (arquivo: string) => /^src\/([^/]+)\//.exec(arquivo)?.[1]

/**
 * As salas que precisam uma da outra, porque os assuntos se cruzam: cada par uma vez. A lista só encolhe. Um par novo diz que
 * alguma coisa está na sala errada: o lugar dela é a de baixo das duas, ou `src/data`.
 */
const PRECISAM_UMA_DA_OUTRA: Readonly<Record<string, string>> = {
  afastamentos: 'beneficios cadastro escalas esocial financeiro folha ponto',
  beneficios: 'cadastro convencoes escalas financeiro folha',
  cadastro: 'convencoes escalas esocial folha ponto usuarios',
  campo: 'faturamento',
  comunicacao: 'escalas',
  convencoes: 'escalas esocial folha',
  escalas: 'faturamento folha ponto',
  esocial: 'faturamento folha',
  eventos: 'faturamento financeiro',
  faturamento: 'financeiro',
  financeiro: 'folha vendas',
  folha: 'ponto',
}

test('duas salas só precisam uma da outra onde os assuntos se cruzam', () => {
  // A set of "from to" pairs, where a path outside a room becomes the word `undefined`. Types and
  // deferred imports count too.
  const usos = new Set(
    [...MODULOS].flatMap(([de, importacoes]) => importacoes.map(({ alvo }) => `${salaDe(de)} ${salaDe(alvo)}`)),
  )
  const pares = [...usos].filter(uso => {
    const [uma = '', outra = ''] = uso.split(' ')
    // The alphabetical comparison drops a room's use of itself and keeps one of the two
    // directions; the last condition then asks for the opposite one.
    return uma < outra && outra !== 'undefined' && usos.has(`${outra} ${uma}`)
  })
  const conhecidos = Object.entries(PRECISAM_UMA_DA_OUTRA).flatMap(([uma, outras]) =>
    outras.split(' ').map(outra => `${uma} ${outra}`),
  )
  // Equality works both ways: a pair that no longer needs each other must leave the table, or this
  // fails.
  expect(pares.sort()).toEqual(conhecidos.sort())
})

/** De baixo para cima, as salas que precisam umas das outras. */
const ORDEM_DAS_SALAS = [
  'cadastro',
  'escalas',
  'ponto',
  'folha',
  'convencoes',
  'beneficios',
  'esocial',
  'afastamentos',
  'faturamento',
  'financeiro',
]
/** Quantas importações ainda vão buscar uma regra a uma sala de cima. Só desce: quem acaba com uma baixa o número. */
const SUBIDAS = 311

test('uma sala não vai buscar regras às de cima mais do que já ia: o que duas usam mora na de baixo', () => {
  const lugar = (arquivo: string) => ORDEM_DAS_SALAS.indexOf(salaDe(arquivo) ?? '')
  // A room missing from the order gets -1. It is refused as importer by the first condition, and
  // as target it can never be above one that is listed.
  const subidas = violacoes((de, para) => lugar(de) >= 0 && lugar(para) > lugar(de))
  expect(subidas).toHaveLength(SUBIDAS)
})

test('a tela de uma sala só se abre de dentro dela', () => {
  // Files directly in `src` have no room, so they may not import a screen either, not even with a
  // deferred import. `import.meta.glob` is not among the imports collected.
  const deFora = (de: string, para: string) => para.endsWith('Page.tsx') && salaDe(de) !== salaDe(para)
  expect(violacoes(deFora)).toEqual([])
})

test('quem ainda vai entrar não baixa as regras das salas: a entrada não cresce com elas', () => {
  const caminhos = new Map([['src/principal.tsx', 'src/principal.tsx']])
  // A `Map` also visits entries added while it is being iterated, so this loop walks the whole
  // static import graph, breadth first. The `has` check ends cycles, and each value holds the
  // route taken, which is what a failure shows.
  for (const [arquivo, caminho] of caminhos)
    for (const { alvo, soTipos, adiada } of MODULOS.get(arquivo) ?? [])
      if (!soTipos && !adiada && !caminhos.has(alvo)) caminhos.set(alvo, `${caminho} → ${alvo}`)
  expect(caminhos.get('src/acesso.ts')).toBeUndefined()
})

test('um formulário grava só o que se mudou nele: por `gravarEdicao`, e não por quem escreve os campos que recebe', () => {
  const formularios = Object.entries(TEXTOS).filter(([, texto]) => /\buseRascunho(AoVivo)?\(/.test(texto))
  // Guards the pattern itself: if the hook were renamed, the list would be empty and the check
  // below would pass without looking at anything. The minimum counts in later tests serve the same
  // end.
  expect(formularios.length).toBeGreaterThan(20)
  const escrevem = formularios.filter(([, texto]) => /\b(updateItem|setItem)\(/.test(texto))
  expect(escrevem.map(([arquivo]) => arquivo)).toEqual([])
})

/** Aqui o próprio registro diz que se apagou: nada se conclui do que não veio. */
const DITO_PELO_REGISTRO = /^\/src\/(plataforma\/implantacao\/|documentos\/cartas\/CartasApresentacaoPage)/

test('o que não veio só se diz removido por `seNaoVeio`: quem recebe uma parte leria que o resto não existe', () => {
  // Catches a fallback such as `nome ?? 'Posto removido'`. The text must close with the quote that
  // opened it, and one containing a full stop is not matched.
  const SENAO_REMOVIDO = /(\?\?|\|\|)\s*(['"`])[^'"`.]*\b(removid|excluíd|apagad)[oa]\b[^'"`.]*\2/gi
  const afirmam = Object.entries(TEXTOS)
    .filter(([arquivo]) => !ehDoServidor(arquivo) && !DITO_PELO_REGISTRO.test(arquivo))
    .flatMap(([arquivo, texto]) => Array.from(texto.matchAll(SENAO_REMOVIDO), ([dito]) => `${arquivo}: ${dito}`))
  expect(afirmam).toEqual([])
})

test('os bancos do aparelho abrem-se por `BancoDoAparelho`: a conexão de um iPhone não dura tanto como a página', () => {
  const ABRE = /\bindexedDB\??\.(open|deleteDatabase|databases)\b|\b(openDB|deleteDB)\b/
  const abrem = Object.entries(TEXTOS).filter(([, texto]) => ABRE.test(texto))
  // No file is exempt here, whereas the next test names the one that may write.
  expect(abrem.map(([arquivo]) => arquivo)).toEqual([])
})

test('o que um aparelho guarda grava-se por `BancoDoAparelho`: uma página que se deixa não prende a seguinte', () => {
  const GRAVA = /'readwrite'|\bdb\.(?:add|put|delete|clear)\(/
  const gravam = Object.entries(TEXTOS).filter(([, texto]) => GRAVA.test(texto))
  expect(gravam.map(([arquivo]) => arquivo)).toEqual(['/nuvem/cliente/bancoDoAparelho.ts'])
})

test('o caminho que se guarda diz de que coleção é, com `as const`: num que é só texto, grava-se qualquer campo', () => {
  // Finds a `const` holding a path, or a function returning one, such as `orgs/${org}/postos` with
  // or without an id after it, unless ` as const` follows. Names beginning with `pasta` are
  // exempt.
  const SO_TEXTO =
    /\bconst (?!pasta)\w+ = (?:\([^()]*\)(?:: string)? =>\s*)?`(?:orgs\/\$\{[^}`]+\}|\$\{\w*[rR]aiz\})\/[a-z_]+(?:\/\$\{[^}`]+\})?`(?! as const)/g
  const guardados = Object.entries(TEXTOS).flatMap(([arquivo, texto]) =>
    [...texto.matchAll(SO_TEXTO)].map(([caminho]) => `${arquivo}: ${caminho}`),
  )
  expect(guardados).toEqual([])
})

test('nenhum literal se espalha noutro: lá dentro, o nome de um campo mal escrito passaria', () => {
  const espalhados = Object.entries(TEXTOS).flatMap(([arquivo, texto]) => {
    // Parsing is the costly part, so files without a spread directly before a bracket or brace
    // skip it.
    if (!/\.\.\.\s*[[{]/.test(texto)) return []
    const achados: string[] = []
    const ver = (...argumentos: readonly { start: number; type: string }[]) => {
      for (const { start, type } of argumentos)
        if (type === 'ObjectExpression' || type === 'ArrayExpression')
          achados.push(`${arquivo}: …${texto.slice(start, start + 40)}`)
    }
    // JSX has no syntax for an attribute with a computed name, so spreading `{ [nome]: valor }` is
    // the way to write one and is let through.
    const comNomeFeito = ({ argument }: ESTree.JSXSpreadAttribute) =>
      argument.type === 'ObjectExpression' && argument.properties.some(p => p.type === 'Property' && p.computed)
    new Visitor({
      SpreadElement: ({ argument }) => ver(argument),
      JSXSpreadAttribute: no => comNomeFeito(no) || ver(no.argument),
    }).visit(parseSync(arquivo, texto).program)
    return achados
  })
  expect(espalhados).toEqual([])
})

test('a plataforma não conhece as salas, nem pelos tipos, nem por um padrão de nomes', () => {
  const conhecem = Object.entries(TEXTOS).filter(
    ([arquivo, texto]) => arquivo.startsWith('/nuvem/') && /['"](@|[./]*src)\/|import\.meta\.glob/.test(texto),
  )
  expect(conhecem.map(([arquivo]) => arquivo)).toEqual([])
})

test('cada ação do servidor é achada por uma só função: a de quem tem conta não se abre a quem só tem um link', () => {
  const padroes = Object.entries(TEXTOS).flatMap(([arquivo, texto]) =>
    Array.from(texto.matchAll(/'([^'\s]*\*\.acao\.ts)'/g), ([, padrao]) => resolve(dirname(arquivo), padrao!)),
  )
  const acoes = Object.keys(TEXTOS).filter(arquivo => arquivo.endsWith('.acao.ts'))
  expect(acoes.length).toBeGreaterThan(80)
  // Zero matches means that no function finds the action, two that it is reachable through both.
  // The same pattern written in two files also counts as two.
  expect(acoes.filter(acao => padroes.filter(padrao => matchesGlob(acao, padrao)).length !== 1)).toEqual([])
})

test('a ação que se oferece a quem dá os direitos governa alguma coisa: marcar "Não pode" tem efeito', () => {
  // The catalogue and the screens under `usuarios` are left out, because a key mentioned there
  // shows that it is offered, not that something obeys it.
  const deQuemObedece = Object.entries(TEXTOS)
    .filter(([arquivo]) => !/^\/src\/(sessao\/permissoes\/acoes\.ts|usuarios\/)/.test(arquivo))
    .map(([, texto]) => texto)
    .join('\n')
  expect(catalogoDeAcoes.map(({ chave }) => chave).filter(chave => !deQuemObedece.includes(`'${chave}'`))).toEqual([])
})

test('a permissão que uma frase manda pedir tem esse nome na tela em que se dá', () => {
  const daTela = Object.entries(TEXTOS)
    .filter(([arquivo]) => /^\/src\/sessao\/permissoes\/(acoes|abas)\.ts$/.test(arquivo))
    .map(([, texto]) => texto)
    .join('\n')
  // A name containing `$` or `{` is skipped, since its final text is not known from the source.
  const citadas = Object.entries(TEXTOS).flatMap(([arquivo, texto]) =>
    Array.from(texto.matchAll(/permissão ["“]([^"”${]+)["”]/g), ([, nome]) => ({ arquivo, nome: nome! })),
  )
  expect(citadas.length).toBeGreaterThan(8)
  expect(citadas.filter(({ nome }) => !daTela.includes(`'${nome}'`))).toEqual([])
})

/** Com as quebras de linha do código desfeitas e as aspas todas iguais; a ajuda tem a sua própria conferência. */
const DAS_TELAS = Object.entries(TEXTOS)
  .filter(
    ([arquivo]) =>
      arquivo.startsWith('/src/') && !/\/(ajuda|demonstracao)\.ts$|\/(conteudo|demonstracao)\//.test(arquivo),
  )
  .map(([arquivo, texto]) => {
    // Removes lines that are entirely comment; one that follows code on the same line stays.
    const semComentarios = texto.replace(/^\s*(\/\/|\/?\*).*$/gm, '').replaceAll('&amp;', '&')
    return { arquivo, texto: semComentarios.replace(/\s+/g, ' ').replace(/[“”]/g, '"') }
  })
const acharNasTelas = (padrao: RegExp) =>
  DAS_TELAS.flatMap(({ arquivo, texto }) => Array.from(texto.matchAll(padrao), achado => ({ arquivo, achado })))

/** Os textos inteiros, e não as palavras que uma frase põe entre aspas. */
const ROTULOS = new Set(
  acharNasTelas(/(?:['`>}]|(?<==)") ?([^'"`<>{}$]{2,70})(?=['"`<{$])/g).map(({ achado }) =>
    achado[1]!.trim().toLowerCase(),
  ),
)

test('o botão, a aba ou o campo que uma frase manda usar tem esse nome', () => {
  const DE_OUTROS_PROGRAMAS = ['salvar como', 'salvar como pdf', 'xls/xlsx dados arquivo']
  // A phrase may shorten a label at either end, but at a word boundary: `salvar` is met by `salvar
  // e fechar`, not by `salvaram`.
  const existe = (nome: string) =>
    ROTULOS.has(nome) ||
    DE_OUTROS_PROGRAMAS.includes(nome) ||
    [...ROTULOS].some(r => r.endsWith(` ${nome}`) || (r.startsWith(nome) && /^[ ,:(]/.test(r.slice(nome.length))))
  const citados = acharNasTelas(
    /[ (](?:em|use|aperte|abra|toque em|escolha|botão|aba|marque|desmarque|ligue|vá a) "(\p{L}[^"{}$<>`]+)"/gu,
  )
  expect(citados.length).toBeGreaterThan(150)
  expect(citados.filter(({ achado }) => !existe(achado[1]!.toLowerCase())).map(c => c.arquivo + c.achado[0])).toEqual(
    [],
  )
})

test('o caminho que uma frase manda seguir ("Financeiro → Contas a Pagar") existe no menu', () => {
  const menu = secoesDoMenu.map(({ title = '', items }) => ({ title, telas: items.map(({ rotulo }) => rotulo) }))
  // The trailing spaces force whole words while letting the sentence go on: `Contas a Pagar para
  // ver` matches `Contas a Pagar`.
  const tem = (telas: readonly string[], para: string) => telas.some(tela => `${para} `.startsWith(`${tela} `))
  const passos = acharNasTelas(/(?<=[\p{L})"]) → "?(\p{Lu}[^→.;:()"'`<>{}$—]+)/gu)
  expect(passos.length).toBeGreaterThan(100)
  const perdidos = passos.filter(({ achado: { index, input, 1: para = '' } }) => {
    // An untitled section must be skipped, because every text ends with an empty string.
    const secao = menu.find(({ title }) => title && input.slice(0, index).endsWith(title))
    // Once the section is known and the step is some screen of the menu, it has to belong to that
    // section. Otherwise the labels decide.
    if (secao && menu.some(({ telas }) => tem(telas, para))) return !tem(secao.telas, para)
    // Uma aba, uma parte da tela, ou o nome curto dela.
    const palavras = para.toLowerCase().split(/,? /)
    // Tries ever longer beginnings, since the sentence may continue after the name: `dados`,
    // `dados bancários`, `dados bancários e`.
    return !palavras.some((_, i) => ROTULOS.has(palavras.slice(0, i + 1).join(' ')))
  })
  expect(perdidos.map(({ arquivo, achado }) => arquivo + achado[0])).toEqual([])
})
