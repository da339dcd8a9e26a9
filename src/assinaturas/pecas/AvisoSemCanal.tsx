import { Aviso } from '@/data/ui/avisos/Aviso'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import { temPapel } from '@/sessao/permissoes/ator'
import type { CapacidadesDeEnvio } from '../tipos'

/** Diz logo no começo o que impediria o envio no fim; o documento prepara-se na mesma. */
export function AvisoSemCanal({ capacidades }: { capacidades: CapacidadesDeEnvio | null }) {
  const { ator } = useAuth()
  if (!capacidades || capacidades.canais.some(({ disponivel }) => disponivel)) return null
  return (
    <Aviso papel="status">
      Ninguém consegue assinar ainda: o código chega por e-mail ou WhatsApp, e nenhum dos dois está configurado.{' '}
      {ator && temPapel(ator, 'Admin') ? (
        <>
          Abra <LinkDeRota to="/app/central-comunicacao?aba=remetentes">Contas de e-mail</LinkDeRota> ou{' '}
          <LinkDeRota to="/app/conexao-whatsapp">Conexão do WhatsApp</LinkDeRota>.
        </>
      ) : (
        'Peça a um administrador.'
      )}
    </Aviso>
  )
}
