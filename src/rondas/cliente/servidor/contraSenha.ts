/*
 * Checks the typed counter-password against the stored digest and limits the wrong attempts on
 * each mission. The count goes up in a transaction before the comparison, and a right answer
 * clears it.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Banco } from '@nuvem/servidor/banco'
import { senhaConfere } from '@nuvem/servidor/contas/senhas'
import type { DestinoDoLink } from '@nuvem/servidor/links'
import { type AcompanhamentoDaEscolta, caminhoDoAcompanhamento } from './acompanhamento'

const ERROS_SEGUIDOS = 5
const ESPERA_MIN = 15

/** Cada tentativa se conta antes de conferir: cem pedidos ao mesmo tempo não passam todos. */
export async function conferirContraSenha(
  banco: Banco,
  { ambiente, alvo }: DestinoDoLink,
  digitada: string,
): Promise<void> {
  const caminho = caminhoDoAcompanhamento(ambiente, alvo)
  const guardada = await banco.transacao(async t => {
    const guardado = await t.ler<AcompanhamentoDaEscolta>(caminho)
    const agora = Date.now()
    const { errosDaContraSenha = 0, contraSenhaEsperaAte = 0 } = guardado ?? {}
    // Refusing here leaves the transaction before anything is counted, so insisting during the
    // wait does not lengthen it.
    if (contraSenhaEsperaAte > agora)
      throw recusa(
        `Foram ${ERROS_SEGUIDOS} contra-senhas erradas. Espere ${Math.ceil((contraSenhaEsperaAte - agora) / 60_000)} min e tente de novo.`,
      )
    // The count runs from 1 to 5: 4 becomes 5 and sets the 15-minute wait; after it, 5 % 5 + 1
    // starts again at 1. The fifth attempt is still compared, and if right it clears the wait.
    const erros = (errosDaContraSenha % ERROS_SEGUIDOS) + 1
    t.mesclar(caminho, {
      errosDaContraSenha: erros,
      contraSenhaEsperaAte: erros === ERROS_SEGUIDOS ? agora + ESPERA_MIN * 60_000 : 0,
    })
    return guardado?.contraSenha
  })
  if (!(await senhaConfere(guardada, digitada)))
    throw recusa('A contra-senha não confere. Peça-a a quem combinou o serviço com a empresa.')
  await banco.mesclar(caminho, { errosDaContraSenha: 0, contraSenhaEsperaAte: 0 })
}
