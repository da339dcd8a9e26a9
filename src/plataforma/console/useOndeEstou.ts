import { useAuth } from '@/sessao/contexto'
import { ambienteDoSuporte } from '@/shell/inicio/suporte'

/** O ambiente em que esta pessoa da equipe está agora: o cliente em que entrou, ou o dela; vazio sem nenhum. */
export function useOndeEstou(): string {
  const { ator, orgId } = useAuth()
  // Quem só atende um cliente não é dele: está lá quando entra.
  return ambienteDoSuporte() ?? (ator?.soAtende ? '' : orgId)
}
