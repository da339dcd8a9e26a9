/*
 * Shows a warning when the sending capabilities are known and no channel in them is available, and
 * otherwise renders nothing. The ending depends on who is looking: an Admin gets links to the two
 * settings pages, while others are told to ask an administrator.
 */
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Dito } from '@/data/ui/avisos/Dito'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import { temPapel } from '@/sessao/permissoes/ator'
import type { CapacidadesDeEnvio } from '../tipos'

/** Diz logo no começo o que impediria o envio no fim; o documento prepara-se na mesma. */
export function AvisoSemCanal({ capacidades }: { capacidades: CapacidadesDeEnvio | null }) {
  const { ator } = useAuth()
  // Null capabilities claim nothing, so no warning shows; an empty list of channels does show it,
  // since some() is false there.
  if (!capacidades || capacidades.canais.some(({ disponivel }) => disponivel)) return null
  const configura = ator && temPapel(ator, 'Admin')
  return (
    <Aviso>
      <Dito className="inline">
        Ninguém consegue assinar ainda: o código chega por e-mail ou WhatsApp, e nenhum dos dois está configurado.
        {!configura && ' Peça a um administrador.'}
      </Dito>
      {configura && (
        <>
          {' '}
          Abra <LinkDeRota to="/app/central-comunicacao?aba=remetentes">Contas de e-mail</LinkDeRota> ou{' '}
          <LinkDeRota to="/app/conexao-whatsapp">Conexão do WhatsApp</LinkDeRota>.
        </>
      )}
    </Aviso>
  )
}
