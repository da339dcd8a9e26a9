import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { z } from 'zod'
import type { AcaoDeEstoque } from '@/sessao/permissoes/acoes'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { podeAbrir, semPermissaoDeEstoque } from '@/sessao/permissoes/decidir'
import type { AcaoDoAlmoxarifado, AcoesDoAlmoxarifado } from '../saldos/acoes'

export interface AcaoNoServidor {
  entrada: z.ZodType
  executar: (entrada: never, contexto: Contexto) => Promise<object>
}

/**
 * Uma ação de `almoxarifadoAcao`, chamada pelo nome do arquivo: "{acao}.acaoDoAlmox.ts". O que ela pede e responde está
 * em `AcoesDoAlmoxarifado`. Quem pode fazê-la, a própria ação confere.
 */
export const acaoDoAlmoxarifado = <A extends AcaoDoAlmoxarifado>(
  _nome: A,
  definicao: {
    entrada: z.ZodType<AcoesDoAlmoxarifado[A]['pede']>
    executar: (
      pedido: AcoesDoAlmoxarifado[A]['pede'],
      contexto: Contexto,
    ) => Promise<AcoesDoAlmoxarifado[A]['responde']>
  },
): AcaoNoServidor => definicao as AcaoNoServidor

export const abreOAlmoxarifado = ({ role, permissoes, isSuperAdmin }: Ator): boolean =>
  podeAbrir(role, 'almoxarifado', permissoes, isSuperAdmin)

export function exigirAlmoxarifado(ator: Ator): void {
  if (!abreOAlmoxarifado(ator)) throw new ErroDaNuvem('permission-denied', 'Seu acesso não abre o almoxarifado.')
}

export function exigirPermissao(ator: Ator, acao: AcaoDeEstoque): void {
  if (!atorPode(ator, acao)) throw new ErroDaNuvem('permission-denied', semPermissaoDeEstoque(acao))
}
