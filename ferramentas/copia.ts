/*
 * Copies the data into the folder named on the command line and reports what was copied. When a
 * databaseUrl is set the records stay out, and the message sends the reader to pg_dump. A failure
 * inside the try is worded by porQueNao, which relies on razao for the cause of a copy that was
 * not made.
 */
import { resolve } from 'node:path'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { ajustesDoProcesso } from '@nuvem/servidor/ajustes'
import { ehPastaRecusada } from '@nuvem/servidor/armazem/discoCheio'
import { CopiaPorFazer, copiarDados } from '@nuvem/servidor/copiaDeSeguranca/copiarDados'
import { tamanhoEmTexto } from '@/data/arquivos/tamanho'
import { dataHoraBrAs } from '@/data/calendario/textos'

const SEM_LUGAR: ReadonlySet<unknown> = new Set(['ENOSPC', 'EDQUOT'])
const SEM_DIREITO: ReadonlySet<unknown> = new Set(['EACCES', 'EPERM', 'EROFS'])
/** SQLITE_FULL. */
const BANCO_SEM_LUGAR = 13
/** SQLITE_CORRUPT e SQLITE_NOTADB. */
const BANCO_DANIFICADO: ReadonlySet<unknown> = new Set([11, 26])

const UM_GB = 1e9
const emGB = new Intl.NumberFormat('pt-BR', { minimumFractionDigits: 1, maximumFractionDigits: 1 })
/**
 * Below 100 MB tamanhoEmTexto does the wording; from there on it is GB with one decimal, so
 * 1_540_000_000 gives "1,5 GB".
 */
const tamanho = (bytes: number) => (bytes < UM_GB / 10 ? tamanhoEmTexto(bytes) : `${emGB.format(bytes / UM_GB)} GB`)
const inteiro = (quantos: number) => quantos.toLocaleString('pt-BR')

function razao(erro: unknown): string {
  const doSistema = erro as NodeJS.ErrnoException & { errcode?: number }
  const { code, errcode, path, message } = doSistema
  // SQLite keeps the primary code in the low byte of an extended one: 267 & 0xff is 11, a damaged
  // database. Without an errcode this is 0, which matches no case.
  const doBanco = (errcode ?? 0) & 0xff
  if (SEM_LUGAR.has(code) || doBanco === BANCO_SEM_LUGAR) return 'o disco está cheio'
  // Asked before the permission check, so an error that fits both is reported as a disk problem.
  if (ehPastaRecusada(doSistema)) return 'o disco está cheio, ou não aceita gravar'
  if (BANCO_DANIFICADO.has(doBanco)) return 'os registros estão danificados'
  if (SEM_DIREITO.has(code)) return `este usuário não pode mexer em ${path}`
  return message
}

function porQueNao(erro: unknown): string {
  if (erro instanceof ErroDaNuvem) return erro.message
  // Neither a worded error nor a failed copy: the stack is printed whole, since nothing better is
  // known.
  if (!(erro instanceof CopiaPorFazer)) return String(erro instanceof Error ? erro.stack : erro)
  const { anterior } = erro
  const ficou = anterior === null ? '' : ` A anterior, de ${dataHoraBrAs(anterior)}, continua inteira.`
  return `A cópia não foi feita: ${razao(erro.razao)}.${ficou}`
}

const [pasta] = process.argv.slice(2)

try {
  // Tem tudo o que a empresa guarda, e as chaves: só quem a fez a lê.
  process.umask(0o077)
  if (!pasta) throw new ErroDaNuvem('invalid-argument', 'Diga a pasta da cópia: npm run copia -- <pasta>')
  const { dados, databaseUrl } = ajustesDoProcesso(process.env)
  // O npm muda para a pasta do projeto; o caminho foi escrito a partir de onde a pessoa estava.
  const onde = resolve(process.env.INIT_CWD ?? '', pasta)
  const feita = await copiarDados({ dados: resolve(dados!), pasta: onde, comRegistros: !databaseUrl })
  const arquivos = `${inteiro(feita.arquivos)} arquivos, ${inteiro(feita.novos)} deles novos`
  console.log(
    databaseUrl
      ? `Copiados para ${onde}: ${arquivos}.\nOs registros estão no PostgreSQL e não entram nesta cópia: copie-os antes, com pg_dump.`
      : `Cópia inteira em ${onde}, como os dados estavam em ${dataHoraBrAs(feita.em)}: ${tamanho(feita.registros)} de registros e ${arquivos}.`,
  )
} catch (erro) {
  console.error(porQueNao(erro))
  // Setting the code instead of calling process.exit lets pending output finish.
  process.exitCode = 1
}
