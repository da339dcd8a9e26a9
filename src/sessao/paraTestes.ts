import { entrarComo, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import {
  AMBIENTE_DE_TESTE,
  abrirServidorDeTeste,
  type PapelDeTeste,
  type ServidorDeTeste,
} from '@nuvem/servidor/paraTestes'
import { afterAll, type onTestFinished } from 'vitest'
import { ligarAmbiente } from './ambiente'
import { ligarAtor } from './atual'
import { montarAtor } from './permissoes/ator'

/**
 * Um servidor em que a Marta, com este papel, já entrou. É do arquivo de testes, e fecha-se depois do último; com `onTestFinished`,
 * é só do teste que o abre.
 */
export async function entrarNoAmbienteDeTeste(
  papel: PapelDeTeste = 'Admin',
  ajustes?: Parameters<typeof abrirServidorDeTeste>[0],
  noFim: typeof afterAll | typeof onTestFinished = afterAll,
): Promise<{ servidor: ServidorDeTeste; pagina: PaginaDeTeste }> {
  const servidor = await abrirServidorDeTeste(ajustes)
  noFim(() => servidor.fechar())
  const uid = servidor.uids[papel]
  await servidor.banco.atualizar(`orgs/${AMBIENTE_DE_TESTE}/usuarios/${uid}`, { nome: 'Marta' })
  const pagina = await entrarComo(servidor, papel)
  noFim(() => pagina.fechar())
  ligarAmbiente(AMBIENTE_DE_TESTE)
  ligarAtor(
    montarAtor({
      conta: { uid, email: servidor.emailDe(papel), tipo: 'pessoa', daEquipe: false, funcionarioId: null },
      orgId: AMBIENTE_DE_TESTE,
      perfil: { uid, nome: 'Marta', role: papel, ativo: true },
      grupos: [],
    }),
  )
  return { servidor, pagina }
}
