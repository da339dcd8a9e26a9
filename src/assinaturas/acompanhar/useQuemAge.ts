import { useAuth } from '@/sessao/contexto'
import { temPapel } from '@/sessao/permissoes/ator'
import { enviaDocumentos } from '../direitos'

/** O que quem está na tela pode fazer com um documento; o servidor confere o mesmo. */
export function useQuemAge() {
  const { ator } = useAuth()
  const envia = !!ator && enviaDocumentos(ator)
  return { uid: ator?.uid ?? '', envia, ehAdmin: envia && temPapel(ator, 'Admin') }
}
