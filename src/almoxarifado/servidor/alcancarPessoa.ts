import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { leituraDe } from '@/sessao/permissoes/ator'

const QUADRO = 'funcionarios_quadro'

/** Quem só cuida do material não lê as fichas das pessoas, e sim o quadro: é por ele que se vê quem alcança. */
export async function alcancarPessoa({ banco, ator }: Pick<Contexto, 'banco' | 'ator'>, id: string): Promise<void> {
  const { le, linhas } = leituraDe(QUADRO)
  const limites = linhas(ator)
  if (le(ator) && !limites.length) return
  const filtros: Filtro[] = [[CAMPO_ID, '==', id], ...limites]
  if (!le(ator) || !(await banco.contar(`orgs/${ator.orgId}/${QUADRO}`, { filtros })))
    throw new ErroDaNuvem('permission-denied', 'Seu acesso não alcança esta pessoa.')
}
