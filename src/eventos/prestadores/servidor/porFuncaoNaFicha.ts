import type { Transacao } from '@nuvem/servidor/banco'
import type { Prestador } from '@/cadastro/prestador'
import { funcoesDeQuemEntrou } from '../funcoesDaFicha'

/** Quem foi escalado com a ficha ainda provisória passa a ter nela a função que faz. */
export function porFuncaoNaFicha(
  t: Transacao,
  ambiente: string,
  ficha: Prestador | null | undefined,
  funcao: string,
): void {
  const funcoes = ficha && funcoesDeQuemEntrou(ficha, funcao)
  if (funcoes) t.atualizar(`orgs/${ambiente}/prestadores/${ficha.id}`, { funcoes })
}
