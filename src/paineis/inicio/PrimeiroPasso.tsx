import { useColecaoConferida } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'

/** Num ambiente que acaba de nascer, nenhum bloco desta tela tem o que dizer. */
export function PrimeiroPasso() {
  const { data: empresas, carregando, erro } = useColecaoConferida('empresas')
  if (carregando || erro || empresas.length) return null
  return (
    <Aviso
      gravidade="info"
      acoes={<LinkDeRota to="/app/central-ajuda?ver=roteiro">Abrir o Roteiro de implantação</LinkDeRota>}
    >
      Ainda não há nenhuma empresa cadastrada. O roteiro diz o que preparar, na ordem certa.
    </Aviso>
  )
}
