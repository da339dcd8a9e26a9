import { lerConsulta, type Restricao } from '@nuvem/cliente/banco'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { lerAtorAtual } from '@/sessao/atual'
import type { LeituraPeloNome, Registro } from './colecoes'
import { consultaDaPessoa } from './portao'

async function lerRegistros<T extends Registro>(colecao: string, ...restricoes: Restricao[]): Promise<T[]> {
  const ator = lerAtorAtual()
  if (!ator) throw new ErroDaNuvem('unauthenticated', 'Entre no sistema para continuar.')
  const { docs } = await lerConsulta(consultaDaPessoa(ator, colecao, ...restricoes))
  return docs.map(doc => ({ ...doc.data<T>(), id: doc.id }))
}

/** Os registros como estão agora, sem continuar a acompanhá-los: para ações, e não para telas. */
export const lerUmaVez = lerRegistros as LeituraPeloNome<'umaVez', Restricao[]>
