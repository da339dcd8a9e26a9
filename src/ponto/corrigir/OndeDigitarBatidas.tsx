import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { corrigeOPonto } from '../frequencia/acessoDaFrequencia'

/** Onde não há batidas, o caminho para quem as pode digitar: é na ficha, e não nas telas do ponto. */
export function OndeDigitarBatidas({ funcionarioId }: { funcionarioId?: string }) {
  const { ator } = useAuth()
  if (!ator || !corrigeOPonto(ator)) return null
  if (!podeAbrir(ator.role, 'funcionarios', ator.permissoes, ator.isSuperAdmin)) return null
  return funcionarioId ? (
    <>
      {' '}
      Para digitar uma batida, clique no dia em{' '}
      <LinkDeRota to={`/app/funcionarios?ficha=${encodeURIComponent(funcionarioId)}&aba=frequencia`}>
        Frequência, na ficha desta pessoa
      </LinkDeRota>
      .
    </>
  ) : (
    <>
      {' '}
      Para digitar uma batida, abra a pessoa em <LinkDeRota to="/app/funcionarios">Colaboradores</LinkDeRota>, aba
      Frequência, e clique no dia.
    </>
  )
}
