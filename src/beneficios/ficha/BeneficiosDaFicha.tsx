/*
 * Lays out the benefits tab of a person's record, handing the same ficha to each section. The
 * fieldset disables the native controls of the profile and the exception together when
 * ficha.pode.editar is false. Sections placed outside it are not covered by that lock and have
 * only ficha to go by, so moving one across the boundary changes its behaviour.
 */
import { MudancaDosBeneficios } from '@/cadastro/ficha/MudancaARegistrar'
import type { PropsDaAba } from '@/cadastro/ficha/tipos'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { ValeTransporteDaFicha } from '../transporte/ficha/ValeTransporteDaFicha'
import { ExcecaoDaFicha } from './ExcecaoDaFicha'
import { OutrosBeneficiosDaFicha } from './OutrosBeneficiosDaFicha'
import { PedidosDaPessoa } from './PedidosDaPessoa'
import { PerfilDaFicha } from './PerfilDaFicha'
import { PreviaDaConvencao } from './PreviaDaConvencao'
import { ValesNasAusencias } from './ValesNasAusencias'

export const BeneficiosDaFicha = ({ ficha }: PropsDaAba) => (
  <>
    <SecaoDaPagina>
      <fieldset disabled={!ficha.pode.editar} className="flex flex-col gap-4">
        <PerfilDaFicha ficha={ficha} />
        <ExcecaoDaFicha ficha={ficha} />
      </fieldset>
    </SecaoDaPagina>
    <SecaoDaPagina>
      <PreviaDaConvencao ficha={ficha} />
    </SecaoDaPagina>
    <ValesNasAusencias ficha={ficha} />
    <OutrosBeneficiosDaFicha ficha={ficha} />
    <ValeTransporteDaFicha ficha={ficha} />
    <MudancaDosBeneficios ficha={ficha} />
    <PedidosDaPessoa ficha={ficha} />
  </>
)
