import { entrarComo, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import {
  AMBIENTE_DE_TESTE,
  abrirServidorDosTestes,
  type PapelDeTeste,
  type ServidorDeTeste,
} from '@nuvem/servidor/paraTestes'
import { afterAll } from 'vitest'
import { ligarAmbiente } from './ambiente'
import { ligarAtor } from './atual'
import { montarAtor } from './permissoes/ator'

/** Um servidor só para o arquivo de testes, em que a Marta, com este papel, já entrou. Fecha-se depois do último teste. */
export async function entrarNoAmbienteDeTeste(
  papel: PapelDeTeste = 'Admin',
  ajustes?: Parameters<typeof abrirServidorDosTestes>[0],
): Promise<{ servidor: ServidorDeTeste; pagina: PaginaDeTeste }> {
  const servidor = await abrirServidorDosTestes(ajustes)
  const uid = servidor.uids[papel]
  await servidor.banco.atualizar(`orgs/${AMBIENTE_DE_TESTE}/usuarios/${uid}`, { nome: 'Marta' })
  const pagina = await entrarComo(servidor, papel)
  afterAll(() => pagina.fechar())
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
