import { createHash } from 'node:crypto'
import pg from 'pg'

/** Com POSTGRES, o endereço de um PostgreSQL onde se possa criar bancos, cada servidor próprio tem nele o seu. */
const ENDERECO = process.env.POSTGRES

async function mandar(sql: string): Promise<void> {
  const cliente = new pg.Client({ connectionString: ENDERECO })
  await cliente.connect()
  try {
    await cliente.query(sql)
  } finally {
    await cliente.end()
  }
}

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
