/*
 * Points whoever runs a new environment to the implementation guide, with a sentence that depends
 * on whether any company is registered yet.
 */
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useJaSeCalculou } from './useJaSeCalculou'

/** Até à primeira folha e à primeira fatura, os blocos desta tela têm pouco que dizer. */
export function PrimeiroPasso() {
  const { data: empresas, carregando, erro } = useColecaoConferida('empresas')
  const jaSeCalculou = useJaSeCalculou()
  // The comparison is with false because useJaSeCalculou gives null while it reads and true when
  // its read fails; in both cases the notice stays hidden instead of flashing.
  if (carregando || erro || jaSeCalculou !== false) return null
  return (
    <Aviso
      gravidade="info"
      acoes={<LinkDeRota to="/app/central-ajuda?ver=roteiro">Abrir o Roteiro de implantação</LinkDeRota>}
    >
      {empresas.length
        ? 'O roteiro diz o que fazer a seguir, na ordem certa, até a primeira folha e a primeira fatura.'
        : 'Ainda não há nenhuma empresa cadastrada. O roteiro diz o que preparar, na ordem certa.'}
    </Aviso>
  )
}
