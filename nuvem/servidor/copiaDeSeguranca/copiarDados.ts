import { existsSync, readdirSync, readFileSync, realpathSync } from 'node:fs'
import { rm, stat, writeFile } from 'node:fs/promises'
import { basename, dirname, isAbsolute, join, relative } from 'node:path'
import { ErroDaNuvem, recusa } from '../../comum/erros'
import { travar } from '../armazem/sqlite'
import { criarPasta, darNome, levarAoDisco, levarCaminhoAoDisco, PARCIAL } from '../noDisco'
import { arquivosDe, copiarArquivos, levarNomesAoDisco } from './arquivosDaCopia'
import { conferirRegistros, noMesmoInstante, tirarDiarios } from './copiarRegistros'

/** O que se sabe da cópia, e o que distingue a pasta dela de outra qualquer. */
const MARCA = 'copia.json'
const BANCO = 'banco.sqlite'
const ARQUIVOS = 'arquivos'

interface PedidoDeCopia {
  dados: string
  pasta: string
  /** Falso quando os registros estão no PostgreSQL. */
  comRegistros: boolean
}

export interface CopiaFeita {
  /** De quando são os dados. */
  em: number
  /** Em bytes. */
  registros: number
  arquivos: number
  novos: number
}

/** A que se começou e não se acabou: a `anterior`, se havia, continua a valer. */
export class CopiaPorFazer extends Error {
  constructor(
    readonly razao: unknown,
    readonly anterior: number | null,
  ) {
    super('A cópia não foi feita.')
  }
}

/** Também o da pasta que ainda não existe. */
function caminhoReal(caminho: string): string {
  if (existsSync(caminho)) return realpathSync(caminho)
  const acima = dirname(caminho)
  return acima === caminho ? caminho : join(caminhoReal(acima), basename(caminho))
}

function contem(fora: string, dentro: string): boolean {
  const resto = relative(fora, dentro)
  return resto.split(/[\\/]/)[0] !== '..' && !isAbsolute(resto)
}

function conferirPastas({ dados, pasta, comRegistros }: PedidoDeCopia): void {
  // Uma cópia vazia que se dissesse inteira só se descobriria no dia em que faz falta.
  if (!existsSync(join(dados, comRegistros ? BANCO : 'segredos.json'))) throw recusa(`Não há dados em ${dados}.`)
  const [de, para] = [caminhoReal(dados), caminhoReal(pasta)]
  if (contem(de, para) || contem(para, de)) throw recusa('A cópia tem de ficar fora da pasta dos dados.')
  const jaLaEstao = existsSync(pasta) ? readdirSync(pasta) : []
  if (jaLaEstao.length && !jaLaEstao.includes(MARCA))
    throw recusa(`${pasta} tem outras coisas: dê uma pasta vazia, ou a de uma cópia anterior.`)
}

/** Responde como a pôr no lugar: já não precisa de espaço no disco. */
async function prepararMarca(pasta: string, conteudo: object): Promise<() => Promise<void>> {
  const marca = join(pasta, MARCA)
  await writeFile(marca + PARCIAL, JSON.stringify(conteudo), { mode: 0o600 })
  await levarAoDisco(marca + PARCIAL)
  return () => darNome(marca + PARCIAL, marca)
}

/** Nulo quando ali ainda não se acabou nenhuma. */
function lerAnterior(pasta: string): number | null {
  const em = existsSync(join(pasta, MARCA)) && JSON.parse(readFileSync(join(pasta, MARCA), 'utf8')).em
  return typeof em === 'number' ? em : null
}

const daCopia = (nome: string): boolean => !nome.startsWith(MARCA) && !nome.startsWith(BANCO)
const nosDados = async (dados: string) =>
  (await arquivosDe(dados, daCopia)).filter(caminho => !caminho.endsWith(PARCIAL))
const ehEnviado = (caminho: string): boolean => caminho.split(/[\\/]/)[0] === ARQUIVOS

/** Os de uma cópia que não se acabou. */
async function largarRegistros(pasta: string): Promise<void> {
  const novo = join(pasta, BANCO + PARCIAL)
  await rm(novo, { force: true })
  await tirarDiarios(novo)
}

/** O disco da cópia pode ter saído a meio, e o resto ter ido para a pasta vazia que ficou no lugar dele. */
function conferirArquivos(dados: string, agora: readonly string[], copiados: readonly string[]): void {
  const estao = new Set(copiados)
  if (agora.some(caminho => !estao.has(caminho) && existsSync(join(dados, caminho))))
    throw recusa('A cópia não foi feita: o disco dela saiu, ou alguém mexeu nela, enquanto se copiava.')
}

async function copiarTudo({ dados, pasta, comRegistros }: PedidoDeCopia): Promise<CopiaFeita> {
  const jaCopiados = new Set(await arquivosDe(pasta, daCopia))
  // Um arquivo enviado nunca muda: só se copiam os que faltam.
  const copiarEnviados = async (caminhos: readonly string[]) => {
    const faltam = caminhos.filter(caminho => ehEnviado(caminho) && !jaCopiados.has(caminho))
    const copiados = await copiarArquivos(dados, pasta, faltam)
    for (const caminho of faltam) jaCopiados.add(caminho)
    return copiados
  }
  // Quase todos, antes de parar num instante: enquanto ele dura, o diário do servidor só cresce.
  const antes = await nosDados(dados)
  let novos = await copiarEnviados(antes)

  const banco = join(pasta, BANCO)
  const novo = banco + PARCIAL
  await largarRegistros(pasta)
  let em = 0
  const copiarAgora = async (copiarRegistrosPara?: (destino: string) => Promise<unknown>) => {
    em = Date.now()
    const estao = await nosDados(dados)
    novos += await copiarEnviados(estao)
    await copiarRegistrosPara?.(novo)
    return estao
  }
  const agora = await (comRegistros ? noMesmoInstante(join(dados, BANCO), copiarAgora) : copiarAgora())
  if (comRegistros) {
    conferirRegistros(novo)
    await levarAoDisco(novo)
  }
  await copiarArquivos(
    dados,
    pasta,
    agora.filter(caminho => !ehEnviado(caminho)),
  )
  // O que se apagou enquanto se copiava ainda pode ter o nome nestes registros.
  const ficam = new Set([...antes.filter(ehEnviado), ...agora])
  const copiados = await arquivosDe(pasta, daCopia)
  conferirArquivos(dados, agora, copiados)
  await levarNomesAoDisco(pasta, ficam)
  const registros = comRegistros ? (await stat(novo)).size : 0
  const marcar = await prepararMarca(pasta, { em })
  if (comRegistros) {
    await tirarDiarios(banco)
    await darNome(novo, banco)
  }
  await marcar()

  const sobram = copiados.filter(caminho => !ficam.has(caminho))
  // A cópia já está inteira: o que não se conseguir tirar só ocupa lugar.
  for (const caminho of sobram) await rm(join(pasta, caminho)).catch(() => {})
  return {
    em,
    registros,
    arquivos: agora.filter(ehEnviado).length,
    novos,
  }
}

async function reservarPasta(pasta: string) {
  await criarPasta(pasta)
  // Também a que se fez à mão, há pouco, num disco que se vai tirar.
  await levarCaminhoAoDisco(pasta)
  if (!existsSync(join(pasta, MARCA))) await (await prepararMarca(pasta, {}))()
  return travar(join(pasta, BANCO))
}

/** Com o servidor aberto ou fechado. Até a última troca de nome, a pasta é a cópia anterior, inteira. */
export async function copiarDados(pedido: PedidoDeCopia): Promise<CopiaFeita> {
  const { pasta } = pedido
  conferirPastas(pedido)
  const anterior = lerAnterior(pasta)
  try {
    const trava = await reservarPasta(pasta)
    try {
      return await copiarTudo(pedido)
    } catch (erro) {
      await largarRegistros(pasta)
      throw erro
    } finally {
      trava.close()
    }
  } catch (erro) {
    throw erro instanceof ErroDaNuvem ? erro : new CopiaPorFazer(erro, anterior)
  }
}
