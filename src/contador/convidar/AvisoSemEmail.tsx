import { CONECTAR_O_EMAIL, useTemEmailParaEnviar } from '@/comunicacao/avisar/useTemEmailParaEnviar'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'

/** O link do convite só viaja por e-mail: quem o visse noutro lugar entraria como o contador. */
export function AvisoSemEmail() {
  if (useTemEmailParaEnviar() !== false) return null
  return (
    <Aviso acoes={<LinkDeRota to={CONECTAR_O_EMAIL}>Conectar o e-mail</LinkDeRota>}>
      O convite do contador vai por e-mail, e a empresa ainda não tem um.
    </Aviso>
  )
}
