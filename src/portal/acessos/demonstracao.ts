/*
 * Generates sample access records for the demonstration, spread over the possible states. It takes
 * the staff already generated, keeps those who can have portal access, and picks a state from each
 * one's position in that filtered list. Dates are counted from `hoje`, so the mix of valid and
 * expired links holds on whichever day it is generated.
 */
import { primeirosDaLista } from '@/cadastro/demonstracao/primeiros'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { fimDoDiaNoFuso } from '@/data/calendario/fuso'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import type { PessoaDoPortal } from '@/sessao/tipos'
import { podeTerPortal } from './podeTerPortal'

/** A cada sete pessoas, como está o acesso de cada uma; quem não está aqui nunca foi convidada. */
function acessoDeExemplo(posicao: number, hoje: Dia): Partial<PessoaDoPortal> | null {
  // A negative number of days puts the expiry in the past: -12 gives an expired link, 5 a valid
  // one.
  const convite = (dias: number) => ({
    situacao: 'convidado' as const,
    ativo: false,
    conviteExpiraEmMs: fimDoDiaNoFuso(somarDias(hoje, dias)),
  })
  if (posicao === 1) return convite(5)
  if (posicao === 2) return convite(-12)
  if (posicao === 4) return { situacao: 'revogado', ativo: false, revogadoEm: `${somarDias(hoje, -20)}T13:30:00.000Z` }
  // Positions 0, 3 and 6 come out active. Position 5 gives null, and that person gets no record.
  return posicao % 3 === 0 ? { situacao: 'ativo', ativo: true } : null
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar(hoje, acervo) {
    const pessoas = acervo<Funcionario>('funcionarios')
    // These people are forced to position 0 below, so they are active wherever they fall in the
    // list.
    const primeiros = primeirosDaLista(pessoas, hoje)
    return (
      pessoas
        // A sobra de uma planilha tem o CPF de outra ficha, e não tem empresa.
        .filter(pessoa => pessoa.empresaId && podeTerPortal(pessoa))
        .flatMap(({ id }, i) => {
          // The portal's demonstration user needs an active record carrying its own `uid`,
          // whatever its position.
          const { portal } = QUEM_ENTRA
          const acesso =
            id === portal.funcionarioId
              ? { situacao: 'ativo' as const, ativo: true, uid: portal.uid }
              : acessoDeExemplo(primeiros.has(id) ? 0 : i % 7, hoje)
          return acesso ? [documento('portal_pessoas', { id, funcionarioId: id, ...acesso })] : []
        })
    )
  },
}
