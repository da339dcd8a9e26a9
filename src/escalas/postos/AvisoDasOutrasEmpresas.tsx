import { Aviso } from '@/data/ui/avisos/Aviso'
import { useAuth } from '@/sessao/contexto'
import { limitesDe } from '@/sessao/permissoes/limites'

/** Para quem só vê algumas empresas: num posto trabalha às vezes gente de duas. */
export function AvisoDasOutrasEmpresas() {
  const { ator } = useAuth()
  if (!ator || !limitesDe(ator).empresas.length) return null
  return (
    <Aviso gravidade="info">
      Seu acesso alcança só algumas empresas: quem é de outra e trabalha nestes postos não aparece, e o lugar parece
      vago.
    </Aviso>
  )
}
