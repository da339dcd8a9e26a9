import { CAMPO_ID } from '@nuvem/comum/consulta'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { leituraDe } from '../permissoes/ator'
import type { ColecaoConhecida } from '../permissoes/dados'

const ALVOS = {
  empresa: ['empresas', 'esta empresa'],
  cliente: ['clientes', 'este cliente'],
  posto: ['postos', 'este posto'],
  pessoa: ['funcionarios', 'esta pessoa'],
} as const satisfies Record<string, readonly [ColecaoConhecida, string]>

type Alvo = keyof typeof ALVOS
type Id = string | null | undefined

/**
 * Recusa quem só cuida de algumas empresas, clientes ou postos e pede por outros: a pessoa vale pela empresa dela, e o
 * posto também pelo cliente. Um id vazio não é de ninguém, e passa; um que não existe ouve a mesma recusa que o alheio.
 */
export async function conferirLimites(
  { banco, ator }: Pick<Contexto, 'banco' | 'ator'>,
  alvos: Partial<Record<Alvo, Id | readonly Id[]>>,
): Promise<void> {
  for (const [alvo, pedidos] of Object.entries(alvos)) {
    const [colecao, nome] = ALVOS[alvo as Alvo]
    const linhas = leituraDe(colecao).linhas(ator)
    const ids = [...new Set([pedidos].flat().filter(Boolean))]
    if (!linhas.length || !ids.length) continue
    const seus = await banco.contar(`orgs/${ator.orgId}/${colecao}`, { filtros: [[CAMPO_ID, 'in', ids], ...linhas] })
    if (seus < ids.length) throw new ErroDaNuvem('permission-denied', `Seu acesso não alcança ${nome}.`)
  }
}
