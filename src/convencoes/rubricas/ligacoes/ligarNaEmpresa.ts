/*
 * Sends the two linking requests of a company to the server; the typeof import arguments are types
 * alone, so no server module gets loaded here.
 */
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { Ligacao } from './escolhas'

export const ligarVerbasNaEmpresa = (empresaId: string, ligacoes: Ligacao[]) =>
  pedirAoEsocial<typeof import('../servidor/ligarVerbas.acao')>({ acao: 'ligarVerbas', empresaId, ligacoes })

export const ligarSozinhoAgoraNaEmpresa = (empresaId: string, esquecerDecisoes = false) =>
  pedirAoEsocial<typeof import('../servidor/ligarSozinhoAgora.acao')>({
    acao: 'ligarSozinhoAgora',
    empresaId,
    esquecerDecisoes,
  })
