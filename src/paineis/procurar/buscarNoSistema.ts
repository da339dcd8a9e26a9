/*
 * Turns what was typed into groups of results: screens, then tasks, then registers. Up to three
 * attempts run in order, and the first that finds something ends the search: the whole query, then
 * similar names, then the query with words taken out one by one. Tasks have a ranking of their
 * own, while screens and registers go through a series of passes whose order is the ranking. A
 * separate function decides which closing line a group gets when not everything fits.
 */
import { PALAVRAS_DE_REFORCO, SEM_SENTIDO, sinonimosDaPalavra } from '@/comunicacao/ajuda/termos/vocabulario'
import { palavras } from '@/data/texto/basico'
import { aUmaEdicao, toleranciaDaPalavra } from '@/data/texto/palavrasParecidas'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { ordenarAcoes, TETO_DE_SINONIMOS } from './ordenarAcoes'
import { itemDaTela, telasParecidas } from './telasDaBusca'
import type { AcaoDaBusca, GrupoDaBusca, GrupoDeResultados, IndiceDaBusca, ItemDaBusca, TipoDeCadastro } from './tipos'

const TITULO_DO_GRUPO: Record<GrupoDaBusca, string> = {
  telas: 'Telas',
  acoes: 'Como fazer',
  pessoas: 'Colaboradores',
  postos: 'Postos',
  clientes: 'Clientes',
  contratos: 'Contratos',
  faturas: 'Faturas',
}

/**
 * The order here is the order in which the register groups come out.
 */
const TIPOS_DE_CADASTRO: readonly TipoDeCadastro[] = ['pessoas', 'postos', 'clientes', 'contratos', 'faturas']

interface Variante {
  consulta: string
  /** Uma sigla ("va") só conta sozinha: dentro de outra palavra não diz nada. */
  inteiros: ReadonlySet<string>
}

/** A busca com uma palavra trocada por um sinônimo dela. */
const variantesDa = (procuradas: readonly string[]): Variante[] =>
  procuradas.flatMap((palavra, i) =>
    sinonimosDaPalavra(palavra)
      .filter(outra => outra !== palavra)
      .slice(0, TETO_DE_SINONIMOS)
      .map(sinonimo => {
        // A synonym may be several words. Replacing "b" in "a b" with "c de" gives the query "a c
        // de", and "de", being under three letters, goes into the set of whole words.
        const novas = sinonimo.split(' ')
        return {
          consulta: [...procuradas.slice(0, i), ...novas, ...procuradas.slice(i + 1)].join(' '),
          inteiros: new Set(novas.filter(({ length }) => length < 3)),
        }
      }),
  )

/**
 * Keyed by the item object, so the words are split once per item and are dropped along with it. An
 * item whose label changed in place would keep its old words.
 */
const palavrasDoNome = new WeakMap<ItemDaBusca, readonly string[]>()

function doNome(item: ItemDaBusca): readonly string[] {
  let doItem = palavrasDoNome.get(item)
  if (!doItem) {
    doItem = palavras(item.rotulo)
    palavrasDoNome.set(item, doItem)
  }
  return doItem
}

/** Quem ouviu um nome nem sempre o sabe escrever: "Tiago" acha "Thiago". */
const nomesComUmErro = (itens: readonly ItemDaBusca[], procuradas: readonly string[]): ItemDaBusca[] =>
  itens.filter(item => {
    // Each typed word needs some word of the name, by its beginning or by one edit where the
    // tolerance allows it. Order does not matter, and two typed words may be met by the same word
    // of the name.
    const nome = doNome(item)
    return procuradas.every(procurada =>
      nome.some(
        palavra =>
          palavra.startsWith(procurada) || (toleranciaDaPalavra(procurada) > 0 && aUmaEdicao(procurada, palavra)),
      ),
    )
  })

/** Os que servem, do melhor ao pior: pelo nome, depois pelo resto, e nas telas também pelos sinônimos. */
function buscarNoGrupo(acoes: readonly AcaoDaBusca[], consulta: string, modo?: 'acoes'): ItemDaBusca[]
function buscarNoGrupo(itens: readonly ItemDaBusca[], consulta: string, modo: 'telas' | 'cadastros'): ItemDaBusca[]
/**
 * Without a mode the items are ranked as tasks. The cast there holds because the overloads only
 * let the mode be left out, or be "acoes", when the list is made of tasks.
 */
function buscarNoGrupo(itens: readonly ItemDaBusca[], consulta: string, modo = 'acoes'): ItemDaBusca[] {
  if (modo === 'acoes') return ordenarAcoes(itens as readonly AcaoDaBusca[], consulta).map(({ item }) => item)
  const procuradas = palavras(consulta)
  if (!procuradas.length || !itens.length) return []

  const nome = ({ rotulo }: ItemDaBusca) => rotulo
  const pelo = { nome: {}, texto: { extraDe: ({ procura }: ItemDaBusca) => procura } }
  const dosSinonimos = modo === 'telas' ? variantesDa(procuradas) : []
  // Earlier passes rank higher: the query by name, the query by name and extra text, then the
  // synonyms in the same two steps. Changing this order changes what comes first on the screen.
  const buscas = [
    { ...pelo.nome, consulta },
    { ...pelo.texto, consulta },
    ...dosSinonimos.map(variante => ({ ...pelo.nome, ...variante })),
    ...dosSinonimos.map(variante => ({ ...pelo.texto, ...variante })),
  ]
  // A Set keeps the first insertion, so an item found by name and again by a synonym stays in its
  // better place. Duplicates are recognised by object identity, so the passes must share the same
  // item objects.
  const achados = new Set(
    buscas.flatMap(({ consulta, ...opcoes }) => buscarEOrdenar(itens, consulta, nome, { ...opcoes, semContem: true })),
  )
  // Only when the strict passes find nothing does one looser pass run, without semContem and
  // without synonyms.
  return achados.size ? [...achados] : buscarEOrdenar(itens, consulta, nome, pelo.texto)
}

const dizOAssunto = (palavra: string): boolean => !PALAVRAS_DE_REFORCO.has(palavra) && !SEM_SENTIDO.has(palavra)

/** A busca sem a palavra que menos telas e tarefas conhecem; vazia, se o que sobra não diz assunto nenhum. */
function semAMaisRara(telas: readonly ItemDaBusca[], acoes: readonly AcaoDaBusca[], consulta: string): string {
  // Words without meaning leave first, so that none of them is taken for the rarest.
  const procuradas = palavras(consulta).filter(palavra => !SEM_SENTIDO.has(palavra))
  const quantos = new Map(
    procuradas.map(palavra => [
      palavra,
      buscarNoGrupo(telas, palavra, 'telas').length + buscarNoGrupo(acoes, palavra).length,
    ]),
  )
  // With no words left the minimum is Infinity, no word is picked and the result is empty, which
  // ends the caller's loop.
  const menos = Math.min(...quantos.values())
  // On a tie the last one typed goes: counts of 4, 0 and 0 drop the third word, not the second.
  const rara = procuradas.findLast(palavra => quantos.get(palavra) === menos)
  // Compares by text, so a repeated word leaves in all its places at once.
  const ficam = procuradas.filter(palavra => palavra !== rara)
  return ficam.some(dizOAssunto) ? ficam.join(' ') : ''
}

/**
 * Tudo o que a busca acha, em grupos; sem nada, as telas e os registros de nome parecido. Uma palavra que ninguém conhece não
 * esconde o que as outras acham: "pagar conta de luz" acha o que "pagar conta" acha.
 */
export function buscarNoSistema(indice: IndiceDaBusca, consulta: string, porGrupo = 5): GrupoDeResultados[] {
  const procuradas = palavras(consulta)
  if (!procuradas.length) return []
  const { telas, acoes, cadastros } = indice
  // The total is taken before the cut, and the closing line of the group relies on it to know how
  // many are hidden. A limit of zero or less still shows one item.
  const grupo = (grupo: GrupoDaBusca, achados: readonly ItemDaBusca[]): GrupoDeResultados => ({
    grupo,
    titulo: TITULO_DO_GRUPO[grupo],
    itens: achados.slice(0, Math.max(1, porGrupo)),
    total: achados.length,
    parecidos: false,
    semUmaPalavra: false,
  })
  const dosCadastros = (achar: (itens: readonly ItemDaBusca[]) => ItemDaBusca[]) =>
    TIPOS_DE_CADASTRO.map(tipo => grupo(tipo, achar(cadastros[tipo] ?? [])))
  const comAlgo = (grupos: readonly GrupoDeResultados[]) => grupos.filter(({ total }) => total > 0)
  const itensDasTelas = telas.map(itemDaTela)
  // Kept apart from the registers because the last attempt, with fewer words, repeats only these
  // two groups.
  const telasETarefas = (consulta: string) => [
    grupo('telas', buscarNoGrupo(itensDasTelas, consulta, 'telas')),
    grupo('acoes', buscarNoGrupo(acoes, consulta)),
  ]

  const achados = comAlgo([
    ...telasETarefas(consulta),
    ...dosCadastros(itens => buscarNoGrupo(itens, consulta, 'cadastros')),
  ])
  if (achados.length) return achados
  // The similar screens replace the cut list, so items and total agree and no remainder is
  // announced. Registers of similar name keep the usual cut and are not flagged as similar.
  const parecidas = telasParecidas(telas, consulta, porGrupo).parecidos.map(itemDaTela)
  const deNomeParecido = comAlgo([
    { ...grupo('telas', parecidas), itens: parecidas, parecidos: true },
    ...dosCadastros(itens => nomesComUmErro(itens, procuradas)),
  ])
  if (deNomeParecido.length) return deNomeParecido

  const semOutra = (resto: string) => semAMaisRara(itensDasTelas, acoes, resto)
  // Each round starts from the previous remainder, which has lost at least one word, so the loop
  // always reaches the empty string or a result. Three words are tried as two, and then perhaps as
  // one.
  for (let resto = semOutra(consulta); resto; resto = semOutra(resto)) {
    const achadosSemEla = comAlgo(telasETarefas(resto))
    if (achadosSemEla.length) return achadosSemEla.map(grupo => ({ ...grupo, semUmaPalavra: true }))
  }
  return []
}

export type LinhaFinalDoGrupo =
  | { tipo: 'expandir'; quantos: number; rotulo: string }
  | { tipo: 'link'; href: string; rotulo: string }
  | { tipo: 'texto'; rotulo: string }

interface GrupoAVista {
  grupo: GrupoDaBusca
  total: number
  mostrados: number
  expandido: boolean
  /** Onde se veem todos. */
  href: string | undefined
  /** Quantos se mostram com o grupo expandido. */
  teto: number
}

/** O que dizer dos que não couberam. */
export function fimDoGrupo({
  grupo,
  total,
  mostrados,
  expandido,
  href,
  teto,
}: GrupoAVista): LinhaFinalDoGrupo | undefined {
  // With 23 found, 5 shown and a ceiling of 10, 18 are hidden but only 5 more can be offered: "Ver
  // mais 5". Once expanded, 10 are shown, none can be offered, and the line becomes a link or
  // "Mais 13 — refine a busca".
  const escondidos = total - mostrados
  if (escondidos <= 0) return undefined
  const quantos = Math.min(escondidos, teto - mostrados)
  if (!expandido && quantos > 0) {
    const telas = quantos === 1 ? ' tela' : ' telas'
    return { tipo: 'expandir', quantos, rotulo: `Ver mais ${quantos}${grupo === 'telas' ? telas : ''}` }
  }
  if (!href) return { tipo: 'texto', rotulo: `Mais ${escondidos} — refine a busca` }
  const onde = grupo === 'acoes' ? 'na Central de Ajuda' : `em ${TITULO_DO_GRUPO[grupo]}`
  return { tipo: 'link', href, rotulo: `Ver todas ${onde}` }
}
