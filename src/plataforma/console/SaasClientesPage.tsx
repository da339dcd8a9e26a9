import { Suspense } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { useNavegar } from '@/shell/inicio/navegar'
import { enderecoDaSecao } from './enderecoDaSecao'
import { MolduraDoPainel } from './MolduraDoPainel'
import { TODAS_AS_SECOES } from './secoes'

/** O Painel do Dono: uma seção de cada vez, a que o endereço diz. */
export function SaasClientesPage() {
  const { ator } = useAuth()
  const navegar = useNavegar()
  const [parametros] = useParametrosDaUrl()
  const pedida = parametros.get('secao')
  const { id, Conteudo, daPlataforma } = TODAS_AS_SECOES.find(secao => secao.id === pedida) ?? TODAS_AS_SECOES[0]!
  return (
    <MolduraDoPainel secao={id} aoEscolher={secao => void navegar(enderecoDaSecao(secao))}>
      {daPlataforma && ator?.soAtende ? (
        <Aviso gravidade="info">Só a equipe que cuida de todos os clientes abre esta seção.</Aviso>
      ) : (
        <Suspense fallback={<Esqueleto linhas={5} altura="h-12" />}>{Conteudo && <Conteudo />}</Suspense>
      )}
    </MolduraDoPainel>
  )
}
