import { Aviso } from '@/data/ui/avisos/Aviso'
import type { travaDaCnh } from '../regras/cnh'
import type { podeRegistrarVistoria } from '../regras/frota'

interface Travas {
  /** Se este carro se pode retirar ou devolver agora; nulo sem carro. */
  portao: ReturnType<typeof podeRegistrarVistoria> | null
  carteira: ReturnType<typeof travaDaCnh> | null
}

/** O que não deixa registrar, por mais completa que esteja a vistoria. */
export const impedimentoDaRetirada = (portao: Travas['portao'], carteira: Travas['carteira']): string =>
  (portao?.ok === false && portao.motivo) || (carteira?.nivel === 'trava' && carteira.porque) || ''

export function AvisosDaRetirada({ portao, carteira }: Travas) {
  const impedimento = impedimentoDaRetirada(portao, carteira)
  return (
    <>
      {impedimento && (
        <Aviso gravidade="impede">
          {impedimento}
          {portao?.ok !== false && carteira?.passoAPasso && <p className="mt-1">{carteira.passoAPasso}</p>}
        </Aviso>
      )}
      {portao?.ok && portao.aviso && <Aviso>{portao.aviso}</Aviso>}
      {carteira?.nivel === 'aviso' && (
        <Aviso>
          {carteira.porque} {carteira.passoAPasso}
        </Aviso>
      )}
    </>
  )
}
