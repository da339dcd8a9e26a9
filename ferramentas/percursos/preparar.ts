import { resolve } from 'node:path'
import { diaNoFuso } from '@/data/calendario/fuso'
import { construirAParte } from '../base/construir'
import { opcoesDoNavegador } from '../base/navegador'
import { modeloDosDados } from '../base/servidorProprio'

/** Mais do que duram todos. */
const DURAM_MS = 2 * 3_600_000

/** Um percurso em que a meia-noite viesse a meio teria dois dias: perto dela, partem todos das dez da noite. */
function fugirDaMeiaNoite(): void {
  const hoje = diaNoFuso(Date.now())
  if (hoje !== diaNoFuso(Date.now() + DURAM_MS)) process.env.AGORA ||= `${hoje} 22:00`
}

/** Uma construção só para todos os percursos, ainda que as fontes mudem no meio deles. */
export default async function preparar(): Promise<void> {
  fugirDaMeiaNoite()
  const [construcao] = await Promise.all([construirAParte().then(resolve), opcoesDoNavegador()])
  process.env.CONSTRUCAO = construcao
  await modeloDosDados(construcao, process.env.AGORA || undefined)
}
