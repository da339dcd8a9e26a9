import { caminhoDaFoto } from '@/data/fotos/caminhos'
import { momentoNoNome } from '@/data/fotos/lerFoto'

interface DeQuem {
  orgId: string
  uid: string
  escoltaId: string
}

/** Leva o momento no nome: a foto que se tira de novo não toma o lugar da que já subiu. */
export const caminhoDaFotoDaEscolta = ({ orgId, uid, escoltaId }: DeQuem, nome: string): string =>
  caminhoDaFoto(orgId, 'escoltas', uid, escoltaId, `${nome}_${momentoNoNome()}`)
