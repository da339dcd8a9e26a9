import { criarNuvem, guardadorNaMemoria, type Nuvem } from '@nuvem/cliente/nuvem'
import { WebSocket } from 'ws'
import { guardadosDe, type Quem, type ServidorAberto } from './entradas'

/** A plataforma sem tela nenhuma, com os direitos da pessoa. Quem abre, fecha. */
export async function nuvemComo(servidor: ServidorAberto, quem: Quem): Promise<Nuvem> {
  const aparelho = guardadorNaMemoria()
  // O relógio deste processo é o de verdade, e não o do servidor.
  for (const { name, value } of await guardadosDe({ ...servidor, agora: Date.now }, quem)) aparelho.setItem(name, value)
  return criarNuvem({
    endereco: servidor.endereco,
    disco: null,
    guardados: { aparelho, sessao: guardadorNaMemoria() },
    criarSoquete: url => new WebSocket(url),
  })
}
