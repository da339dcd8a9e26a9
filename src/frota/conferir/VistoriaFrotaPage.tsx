import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { EntradaDoMotorista } from '../vistoriar/EntradaDoMotorista'

export function VistoriaFrotaPage() {
  return (
    <Pagina>
      <TituloDaPagina />
      <EntradaDoMotorista />
    </Pagina>
  )
}
