/*
 * Tells the user that the company has no published baseline yet and links to the screen where it
 * is made.
 */
import { Aviso } from '@/data/ui/avisos/Aviso'
import { LinkDaArea } from '../pecas/TelaDaCentral'
import { useLinhaDeBasePublicada } from './leiturasDaEmpresa'

export function AvisoDaLinhaDeBase() {
  const { dados, carregando, erro } = useLinhaDeBasePublicada()
  // A pending or failed read stays silent, because neither proves that the baseline is missing.
  if (carregando || erro || dados.length) return null
  return (
    <Aviso gravidade="info" acoes={<LinkDaArea tela="linha-de-base">Abrir a linha de base</LinkDaArea>}>
      Esta empresa ainda não tem linha de base publicada. Até lá, não se publica o que preenche campos do cliente.
    </Aviso>
  )
}
