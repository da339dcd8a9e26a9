/*
 * Puts the driver's entry form and the review panels on one page. With `carro` in the address, or
 * with nobody signed in, `quem` is null and the personal records, the review and the refuellings
 * all disappear together, while the entry itself stays.
 */
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { MeusAbastecimentos, RegistrosDoMotorista } from '../abastecer/RegistrosDoMotorista'
import { EntradaDoMotorista } from '../vistoriar/EntradaDoMotorista'
import { Conferencia } from './Conferencia'

export function VistoriaFrotaPage() {
  const { ator } = useAuth()
  const [parametros] = useParametrosDaUrl()
  // Com um carro no endereço, o formulário dele toma o lugar do resto.
  const quem = parametros.has('carro') ? null : ator
  return (
    <Pagina>
      <TituloDaPagina />
      <EntradaDoMotorista>{quem && <RegistrosDoMotorista ator={quem} />}</EntradaDoMotorista>
      {quem && (
        <>
          <Conferencia ator={quem} />
          <MeusAbastecimentos uid={quem.uid} />
        </>
      )}
    </Pagina>
  )
}
