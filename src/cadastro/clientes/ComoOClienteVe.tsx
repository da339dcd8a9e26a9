/*
 * Offers staff links to the client portal's screens, each opened for the given client through the
 * query string.
 */
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import { abridorDeTelas } from '@/sessao/permissoes/decidir'
import { telaDoSistema } from '@/sessao/permissoes/registro'

const TELAS = ['portal-equipe', 'portal-rondas', 'portal-eventos', 'portal-financeiro']

/** As telas do portal deste cliente, para a equipe as abrir como ele as vê. */
export function ComoOClienteVe({ clienteId }: { clienteId: string }) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  // Keeps only the screens the signed-in user's role and permissions open, in the order of the
  // list above.
  const telas = TELAS.filter(abridorDeTelas(role, permissoes, isSuperAdmin))
  // With no screen left, the label goes too, rather than introducing an empty row.
  if (!telas.length) return null
  return (
    <nav aria-label="O que o cliente vê" className="flex flex-wrap items-baseline gap-x-4 gap-y-1 text-sm">
      <span className="text-slate-600">O que o cliente vê:</span>
      {telas.map(tela => (
        <LinkDeRota key={tela} to={`/app/${tela}?cliente=${encodeURIComponent(clienteId)}`}>
          {telaDoSistema(tela)?.rotulo}
        </LinkDeRota>
      ))}
    </nav>
  )
}
