/*
 * Keeps copies in which many original records are gathered as a list inside one record per group.
 * There are two ways in: comReunioes adds the copy's changes to the commit that writes an
 * original, and refazerReunioes empties a copy and builds it again from the originals. Both note
 * what enters or leaves a group with anotar and then apply those notes to the current record with
 * acertado, so a live write and a rebuild shape records alike.
 */
import type { Reuniao } from '../../comum/acesso'
import { caminhoDaColecao, colecaoDoDocumento, lugarDaColecao } from '../../comum/caminhos'
import { CAMPO_ID, iguais } from '../../comum/consulta'
import { codificar, type DadosCrus, decodificar } from '../../comum/valores'
import type { Banco } from '../banco'
import { type Copia, soOsCampos } from './copias'
import { fazerPelaNota } from './fazerPelaNota'
import { comOutraGravacao, conferirSo, umPorUm } from './outraGravacao'
import { Andamento, porPartes } from './porPartes'
import type { Armazem, Mudanca, MudancasDoAmbiente, Perguntas } from './porta'

export interface CopiaReunida extends Copia {
  reune: Reuniao
}

/** Cada coleção de onde vem o que se reúne. */
export function fontesDaReuniao(copia: CopiaReunida): CopiaReunida[] {
  // The second source keeps only the list name from the first; its em and any filters come from
  // tambem, so the filters of the first never narrow it.
  const { tambem, ...reune } = copia.reune
  if (!tambem) return [copia]
  const { colecao, ...outra } = tambem
  return [
    { ...copia, reune },
    { ...copia, de: colecao, reune: { lista: reune.lista, ...outra } },
  ]
}

/** O que muda num registro da cópia: cada item pelo id do original, nulo quando sai. */
interface Acerto {
  /**
   * Absent when items only leave, and then the record keeps the header it has.
   */
  cabecalho?: DadosCrus
  itens: Map<string, DadosCrus | null>
}
type Acertos = Map<string, Acerto>

const ITENS_NA_MEMORIA = 100_000
const REGISTROS_POR_VEZ = 200

function anotar(acertos: Acertos, { campos, reune }: CopiaReunida, { id, antes, depois }: Omit<Mudanca, 'colecao'>) {
  const lugarDe = (dados: DadosCrus | null) => {
    const grupo = dados && reune.em(dados)
    return grupo && { grupo, item: { ...soOsCampos(dados, campos), id } }
  }
  const saiu = lugarDe(antes)
  const entrou = lugarDe(depois)
  // The comparison covers the group with its header and the item cut down to campos, so with
  // campos ['em'] a change to foto stops here.
  if (iguais(saiu, entrou)) return
  const acertoDe = (grupo: string) => acertos.get(grupo) ?? acertos.set(grupo, { itens: new Map() }).get(grupo)!
  // Noted before the entry: within one group the new item then replaces this null, while the other
  // order would drop it.
  if (saiu) acertoDe(saiu.grupo.id).itens.set(id, null)
  if (!entrou) return
  const { id: grupo, ...cabecalho } = entrou.grupo
  acertoDe(grupo).cabecalho = cabecalho
  acertoDe(grupo).itens.set(id, entrou.item)
}

/**
 * Items named in itens are taken out and the non-null ones go to the end: [b1, b2] with b1 changed
 * becomes [b2, b1]. Other fields of atual, such as inherited ones, survive. An empty list gives
 * null, which deletes the record.
 */
function acertado(atual: DadosCrus | null, { cabecalho, itens }: Acerto, { lista }: Reuniao): DadosCrus | null {
  const ficam = ((atual?.[lista] ?? []) as DadosCrus[]).filter(item => !itens.has(item.id as string))
  const todos = [...ficam, ...[...itens.values()].filter(item => item !== null)]
  return todos.length ? { ...atual, ...cabecalho, [lista]: todos } : null
}

function* reunir({ ambiente, mudancas }: MudancasDoAmbiente, copia: CopiaReunida): Perguntas<Mudanca[]> {
  const acertos: Acertos = new Map()
  for (const mudanca of mudancas) if (mudanca.colecao === copia.de) anotar(acertos, copia, mudanca)
  if (!acertos.size) return mudancas
  const colecao = caminhoDaColecao(ambiente, copia.para)
  const lidos = yield { colecao, filtros: [[CAMPO_ID, 'in', [...acertos.keys()]]], ordem: [] }
  const atuais = new Map<string, DadosCrus>(lidos.map(({ id, texto }) => [id, JSON.parse(texto)]))
  const reunidas = [...acertos].map(([id, acerto]): Mudanca => {
    const antes = atuais.get(id) ?? null
    return { colecao: copia.para, id, antes, depois: acertado(antes, acerto, copia.reune) }
  })
  return [...mudancas, ...reunidas]
}

/** O mesmo armazém, em que as cópias que reúnem muitos registros num só mudam no commit de cada um deles. */
export function comReunioes(armazem: Armazem, copias: readonly CopiaReunida[]): Armazem {
  const originais = new Set(copias.map(({ de }) => de))
  return comOutraGravacao(armazem, (gravacao, opcoes) => {
    const reune = gravacao.escritas.some(({ caminho }) =>
      originais.has(lugarDaColecao(colecaoDoDocumento(caminho)).colecao),
    )
    if (!reune) return armazem.gravar(gravacao, opcoes)
    function* completar(commits: MudancasDoAmbiente[]): Perguntas<MudancasDoAmbiente[]> {
      // The caller's own completar runs first, so originals that it adds or changes are gathered
      // too.
      return yield* umPorUm(opcoes?.completar ? yield* opcoes.completar(commits) : commits, copias, reunir)
    }
    return armazem.gravar(gravacao, { ...opcoes, completar, conferir: conferirSo(gravacao, opcoes) })
  })
}

async function guardar(banco: Banco, colecao: string, acertos: Acertos, reune: Reuniao): Promise<void> {
  const ids = [...acertos.keys()]
  while (ids.length) {
    const daVez = ids.splice(0, REGISTROS_POR_VEZ)
    const lidos = await banco.buscar(colecao, { filtros: [[CAMPO_ID, 'in', daVez]] })
    const atuais = new Map(lidos.map(({ id, ...dados }) => [id, codificar(dados) as DadosCrus]))
    const lote = banco.lote()
    // A rebuild notes entries only, so each record here has at least one item and acertado does
    // not return null.
    for (const id of daVez)
      lote.gravar(`${colecao}/${id}`, decodificar<object>(acertado(atuais.get(id) ?? null, acertos.get(id)!, reune)))
    await banco.escrever(lote)
  }
  acertos.clear()
}

async function juntarDeNovo(banco: Banco, ambiente: string, copia: CopiaReunida, andamento: Andamento): Promise<void> {
  const colecao = caminhoDaColecao(ambiente, copia.para)
  const acertos: Acertos = new Map()
  let lidos = 0
  const filtros = [...(copia.reune.filtros ?? [])]
  for await (const originais of porPartes(banco, caminhoDaColecao(ambiente, copia.de), andamento, filtros))
    for (const { id, texto } of originais) {
      anotar(acertos, copia, { id, antes: null, depois: JSON.parse(texto) })
      // Counts originals read, not items kept. A group split by this flush stays whole, since
      // guardar reads the stored record and adds to it.
      if (++lidos % ITENS_NA_MEMORIA === 0) await guardar(banco, colecao, acertos, copia.reune)
    }
  await guardar(banco, colecao, acertos, copia.reune)
}

async function refazerNoAmbiente(
  banco: Banco,
  ambiente: string,
  para: string,
  fontes: readonly CopiaReunida[],
  andamento: Andamento,
): Promise<void> {
  const colecao = caminhoDaColecao(ambiente, para)
  // Emptied once, before any source is gathered; doing it per source would erase what the previous
  // one wrote.
  for await (const antigos of porPartes(banco, colecao, andamento))
    await banco.escrever(antigos.reduce((lote, { id }) => lote.apagar(`${colecao}/${id}`), banco.lote()))
  // One after another: sources can share a record, and each must read what the previous one wrote
  // before adding its items.
  for (const fonte of fontes) await juntarDeNovo(banco, ambiente, fonte, andamento)
}

/** Uma cópia nova, ou declarada de outro jeito, é feita de novo antes de o servidor atender alguém. */
export async function refazerReunioes(
  banco: Banco,
  copias: readonly CopiaReunida[],
  andamento = new Andamento(),
): Promise<void> {
  for (const para of new Set(copias.map(copia => copia.para))) {
    const fontes = copias.filter(copia => copia.para === para)
    // All sources of a copy form one rule, so changing campos in one of them rebuilds the whole
    // copy.
    const regra = fontes.map(fonte => JSON.stringify(fonte)).join()
    await fazerPelaNota(banco, `copias/${para}`, { regra }, async () => {
      for (const { id } of await banco.buscar('orgs')) await refazerNoAmbiente(banco, id, para, fontes, andamento)
    })
  }
}
