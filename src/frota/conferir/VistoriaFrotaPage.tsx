import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { MeusAbastecimentos, RegistrosDoMotorista } from '../abastecer/RegistrosDoMotorista'
import { EntradaDoMotorista } from '../vistoriar/EntradaDoMotorista'
import { Conferencia } from './Conferencia'

export function VistoriaFrotaPage() {
  const { ator } = useAuth()
  const [parametros] = useParametrosDaUrl()
  return (
    <Pagina>
      <TituloDaPagina />
      <EntradaDoMotorista />
      {/* Com um carro no endereço, o formulário dele toma o lugar do resto. */}
      {ator && !parametros.has('carro') && (
        <>
          <RegistrosDoMotorista ator={ator} />
          <Conferencia ator={ator} />
          <MeusAbastecimentos uid={ator.uid} />
        </>
      )}
    </Pagina>
  )
}
