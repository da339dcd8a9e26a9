/*
 * Lets someone pass a conversation on to a sector or to one person. Both lists become buttons that
 * share one sending function, which asks the server to forward and closes the window on success.
 * Sectors are listed for whoever opens it, while people are read only for an administrator.
 */
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { compararTexto } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { temPapel } from '@/sessao/permissoes/ator'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import { usuarioAtivo } from '@/sessao/permissoes/perfil'
import type { Grupo, PerfilDeUsuario } from '@/sessao/tipos'
import type { ItemDaCaixa } from '../../conversas/conversaNaCaixa'
import { encaminharConversa } from '../chamadas'

interface Props {
  conversa: ItemDaCaixa
  aoFechar: () => void
}

/**
 * Both conditions matter: an active user whose role is outside papeisDaEquipe is left out, and so
 * is a team member who is no longer active.
 */
const atendeAlguem = (pessoa: PerfilDeUsuario): boolean =>
  usuarioAtivo(pessoa) && papeisDaEquipe.some(papel => papel === pessoa.role)

export function EncaminharConversa({ conversa, aoFechar }: Props) {
  const { orgId, ator } = useAuth()
  const { gravar, gravando } = useGravacao()
  const veAsPessoas = !!ator && temPapel(ator, 'Admin')
  const grupos = useCollection<Grupo>('grupos')
  // A hook cannot be called conditionally, so the argument changes instead: without the Admin role
  // it gets semColecao and the user profiles are not requested.
  const usuarios = useCollection<PerfilDeUsuario & { id: string }>(veAsPessoas ? 'usuarios' : semColecao)

  // Takes exactly one kind of destination, and its key is spread into the call, so the request
  // carries either paraSetorId or paraUid.
  async function encaminhar(para: { paraSetorId: string } | { paraUid: string }) {
    const fazer = async () => {
      const { destino } = await encaminharConversa({ orgId, chave: conversa.conversaId, ...para })
      return `Encaminhada para ${destino}.`
    }
    // Closes only if gravar reports success; after a failure the window stays open and another
    // destination can be tried.
    if (await gravar(fazer, 'encaminhar')) aoFechar()
  }
  // All buttons are disabled while one request is under way, which prevents forwarding the same
  // conversation to two places at once.
  const botao = (id: string, nome: string, para: Parameters<typeof encaminhar>[0]) => (
    <Botao key={id} variante="secundario" disabled={gravando} onClick={() => encaminhar(para)}>
      <span className="truncate">{nome}</span>
    </Botao>
  )
  // Copied first because sort changes the array in place, and this one belongs to the hook. The
  // list of people needs no copy, as filter already returns a new array.
  const setores = [...grupos.data].sort((a, b) => compararTexto(a.nome, b.nome))
  const pessoas = usuarios.data.filter(atendeAlguem).sort((a, b) => compararTexto(a.nome, b.nome))

  return (
    <Janela
      open
      aoFechar={aoFechar}
      salvando={gravando}
      title={`Encaminhar — ${conversa.nome || conversa.telefoneLegivel}`}
      footer={<BotaoCancelar />}
    >
      <BlocoDaJanela
        titulo="Para um setor"
        apoio={
          <>
            A conversa volta para a fila desse time — <strong>todos daquele setor</strong> passam a ver.
          </>
        }
      >
        <div className="flex flex-wrap gap-2">
          {setores.map(({ id, nome }) => botao(id, nome, { paraSetorId: id }))}
          {!grupos.carregando && !setores.length && <p className="text-sm text-slate-600">Nenhum setor cadastrado.</p>}
        </div>
      </BlocoDaJanela>
      <BlocoDaJanela
        titulo="Para uma pessoa"
        apoio={
          <>
            A conversa sai da vista de todo mundo — <strong>só quem receber</strong> vai enxergar (e o administrador).
          </>
        }
      >
        <div className="flex flex-wrap gap-2">
          {pessoas.map(({ uid, nome, email }) => botao(uid, nome || email || 'Usuário', { paraUid: uid }))}
        </div>
      </BlocoDaJanela>
    </Janela>
  )
}
