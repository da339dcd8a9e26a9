import { resolve } from 'node:path'
import { construirAParte } from '../base/construir'
import { opcoesDoNavegador } from '../base/navegador'
import { modeloDosDados } from '../base/servidorProprio'

/** Uma construção só para todos os percursos, ainda que as fontes mudem no meio deles. */
export default async function preparar(): Promise<void> {
  const [construcao] = await Promise.all([construirAParte().then(resolve), opcoesDoNavegador()])
  process.env.CONSTRUCAO = construcao
  await modeloDosDados(construcao, process.env.AGORA || undefined)
}
