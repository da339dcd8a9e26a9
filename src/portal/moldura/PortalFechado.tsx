/*
 * Explains why the portal is closed and offers the way back to the entry screen, which becomes the
 * secondary button when retrying is possible.
 */
import { DoorClosed } from 'lucide-react'
import { Botao } from '@/data/ui/pagina/Botao'
import { MolduraDaEntrada } from '../entrar/MolduraDaEntrada'

interface Props {
  texto: string
  /**
   * Left out when retrying cannot help, as when access was switched off.
   */
  tentar?: () => void
  sair: () => void
}

export const PortalFechado = ({ texto, tentar, sair }: Props) => (
  <MolduraDaEntrada titulo="O portal não está aberto para você agora" icone={<DoorClosed aria-hidden />} apoio={texto}>
    {tentar && (
      <Botao className="min-h-12 text-base!" onClick={tentar}>
        Tentar de novo
      </Botao>
    )}
    <Botao variante={tentar ? 'secundario' : 'primario'} className="min-h-12 text-base!" onClick={sair}>
      Voltar para entrar
    </Botao>
  </MolduraDaEntrada>
)
