/*
 * Shows a vehicle as an image painted with its fleet's identity. The component picks the mould and
 * the logo, then asks `enderecoDoDesenhoDoVeiculo` for the image address; it keeps no state of its
 * own.
 */
import { juntarClasses } from '@/data/texto/basico'
import type { Veiculo } from '../../tipos'
import type { IdentidadeDaFrota } from './identidade'
import { enderecoDoDesenhoDoVeiculo } from './ilustracao'
import { ALTURA, LARGURA, moldeDoVeiculo } from './moldes'

export interface MarcaDaFrota {
  /** Nula enquanto não se leu. */
  identidade: IdentidadeDaFrota | null
  logoPara: (empresaId: string) => string
}

interface Props {
  veiculo: Pick<Veiculo, 'tipo' | 'desenhoId' | 'cor' | 'placa' | 'empresaId'>
  marca: MarcaDaFrota
  miniatura?: boolean
  animar?: boolean
  className?: string
}

/** O carro como a frota o pinta. `useMarcaDaFrota` dá a marca. */
export function DesenhoDoVeiculo({ veiculo, marca, miniatura = false, animar = false, className }: Props) {
  const { identidade } = marca
  const molde = moldeDoVeiculo(veiculo)
  const classes = juntarClasses('block', className)
  // Placeholder and image share this ratio, so the layout does not jump when the identity arrives.
  const estilo = { aspectRatio: `${LARGURA} / ${ALTURA}` }
  // Until the identity is read, an empty box hidden from screen readers holds the place.
  if (!identidade) return <span aria-hidden className={classes} style={estilo} />
  // The logo is looked up by the company of this vehicle.
  const logo = marca.logoPara(veiculo.empresaId)
  return (
    <img
      src={enderecoDoDesenhoDoVeiculo(molde, veiculo.cor, logo, identidade, { miniatura, animar })}
      alt={['Desenho do', molde.generico ? 'veículo' : molde.nome, veiculo.placa].filter(Boolean).join(' ')}
      draggable={false}
      data-desenho={molde.id}
      className={classes}
      style={estilo}
    />
  )
}
