import { ajustesDoProcesso } from '@nuvem/servidor/ajustes'
import type { Servidor } from '@nuvem/servidor/servidor'
import { abrirServidor } from '@/servidor'
import { prepararPrimeiraVez } from './primeiraVez'

/** O sistema inteiro, pronto para usar. As ferramentas abrem assim o servidor construído. */
export async function abrir(variaveis: NodeJS.ProcessEnv, programaDasLinhas: URL): Promise<Servidor> {
  const servidor = await abrirServidor({ ...ajustesDoProcesso(variaveis), programaDasLinhas })
  await prepararPrimeiraVez(servidor, frase => console.log(frase))
  return servidor
}
