import { createHash } from 'node:crypto'
import pg from 'pg'

/** Com POSTGRES, o endereço de um PostgreSQL onde se possa criar bancos, cada servidor próprio tem nele o seu. */
const ENDERECO = process.env.POSTGRES

async function comCliente<T>(corpo: (cliente: pg.Client) => Promise<T>): Promise<T> {
  const cliente = new pg.Client({ connectionString: ENDERECO })
  await cliente.connect()
  try {
    return await corpo(cliente)
  } finally {
    await cliente.end()
  }
}

const mandar = (sql: string) => comCliente<void>(async cliente => void (await cliente.query(sql)))

/** O banco de um modelo é o mesmo para todos os processos: o segundo espera que o primeiro acabe de o semear. */
export const semearSozinho = <T>(modelo: string, semear: () => Promise<T>): Promise<T> =>
  ENDERECO
    ? comCliente(async cliente => {
        await cliente.query('SELECT pg_advisory_lock(hashtext($1))', [modelo])
        return semear()
      })
    : semear()

export interface BancoProprio {
  DATABASE_URL: string
  apagar: () => Promise<void>
}

/** Nulo quando os servidores guardam tudo na pasta dos dados. */
export async function criarBanco(deQuem: string, modelo?: string): Promise<BancoProprio | null> {
  if (!ENDERECO) return null
  const nome = nomeDoBanco(deQuem)
  const apagar = () => mandar(`DROP DATABASE IF EXISTS ${nome} WITH (FORCE)`)
  await apagar()
  await mandar(`CREATE DATABASE ${nome} TEMPLATE ${modelo ? nomeDoBanco(modelo) : 'template0'}`)
  return { DATABASE_URL: Object.assign(new URL(ENDERECO), { pathname: nome }).href, apagar }
}

const nomeDoBanco = (pasta: string) => `percursos_${createHash('sha256').update(pasta).digest('hex').slice(0, 24)}`

/** Os modelos de um PostgreSQL não são os de outro, nem os de quem não usa nenhum. */
export const marcaDoBanco = ENDERECO ? `.${nomeDoBanco(ENDERECO)}` : ''
