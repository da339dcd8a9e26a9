import { Cron } from 'croner'
import type { Banco } from '../banco'
import type { Casa, Rotina } from './funcao'

const ZONA = 'America/Sao_Paulo'
/** Um processo que morreu no meio não segura a rotina para sempre. */
const PRAZO_MS = 60 * 60_000

/** Os relógios dos servidores diferem em instantes: o minuto marcado é o mesmo para todos. */
const minutoDe = (ms: number): number => Math.round(ms / 60_000) * 60_000

interface Vez {
  /** A hora marcada da última vez que alguém tomou. */
  marcada: number
  rodandoAte: number
}

/** Toma a vez de rodar: de todos os processos, só um consegue, uma vez para cada hora marcada. */
export async function tomarAVez(banco: Banco, nome: string, marcada: number, agora = Date.now()): Promise<boolean> {
  const caminho = `rotinas/${nome}`
  return banco.transacao(async t => {
    const ultima = await t.ler<Vez>(caminho)
    if (ultima && (ultima.marcada >= marcada || ultima.rodandoAte > agora)) return false
    t.gravar(caminho, { marcada, rodandoAte: agora + PRAZO_MS } satisfies Vez)
    return true
  })
}

async function rodarRotina(casa: Casa, nome: string, { executar }: Rotina, marcada: number): Promise<boolean> {
  try {
    if (!(await tomarAVez(casa.banco, nome, marcada))) return false
    await executar(casa)
    await casa.banco.atualizar(`rotinas/${nome}`, { rodandoAte: 0 })
  } catch (erro) {
    casa.registro.error({ rotina: nome, erro: erro instanceof Error ? erro.stack : String(erro) }, 'a rotina falhou')
    await casa.banco.mesclar(`rotinas/${nome}`, { rodandoAte: 0 }).catch(() => {})
  }
  return true
}

export function marcarRotinas(casa: Casa, rotinas: readonly [nome: string, rotina: Rotina][]): () => void {
  const marcadas = rotinas.map(
    ([nome, rotina]) =>
      new Cron(rotina.quando, { timezone: ZONA, protect: true, unref: true }, async (cron: Cron) => {
        await rodarRotina(casa, nome, rotina, minutoDe(cron.currentRun()?.getTime() ?? Date.now()))
      }),
  )
  return () => {
    for (const cron of marcadas) cron.stop()
  }
}
