/*
 * Brings together the people, groups and session tabs, and coordinates the windows for creating,
 * editing and inviting someone. People and groups are both read before either of their tabs is
 * drawn; the session tab does not wait for them. The windows are driven by the state kept here,
 * and the flow can go from creation to invitation, on to the editor and back to the invitation.
 * The last password set passes along that path in memory.
 */
import { UserPlus } from 'lucide-react'
import { useCallback, useMemo, useState } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { OutrasAcoes } from '@/data/ui/pagina/OutrasAcoes'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Grupo } from '@/sessao/tipos'
import { type DestinatarioDoConvite, JanelaDeConvite } from '../convite/JanelaDeConvite'
import { GruposTab } from '../grupos/GruposTab'
import type { Membro } from '../grupos/membros'
import { administraAcessos } from './administra'
import { redefinirSenha } from './contas'
import { grupoDaPessoa } from './contribuicao'
import { destinatarioDe } from './destinatario'
import { EditorDePessoa } from './EditorDePessoa'
import { ListaDeAcessos } from './ListaDeAcessos'
import { NovoAcessoModal } from './NovoAcessoModal'
import { PassarParaOModeloNovo } from './PassarParaOModeloNovo'
import { SessaoAoFechar } from './SessaoAoFechar'

type Aba = 'pessoas' | 'grupos' | 'sessao'

/**
 * Record<Aba, string> makes a new tab without a label a type error. The same object feeds the
 * remembered view and the tab selector.
 */
const ABAS: Readonly<Record<Aba, string>> = { pessoas: 'Pessoas', grupos: 'Grupos', sessao: 'Sessão' }

export function UsuariosPage() {
  const { ator, uid, orgId } = useAuth()
  // Without this the page is for reading: the creation and bulk buttons are not drawn, and the
  // list receives no edit or invite callbacks.
  const administra = administraAcessos(ator)
  const pessoas = useCollection<Membro>('usuarios')
  const { data: listaDeGrupos, ...dosGrupos } = useCollection('grupos')
  // Sem os grupos lidos, ninguém pareceria ter um, e uma gravação aqui mudaria o que as pessoas podem.
  const carregando = pessoas.carregando || dosGrupos.carregando
  // One failed read is enough to hide both lists; if both fail, the error from the people is the
  // one shown.
  const erro = pessoas.erro ?? dosGrupos.erro
  const grupos = useMemo(() => mapaPorId(listaDeGrupos), [listaDeGrupos])
  // A conta de um aparelho nasce e morre no pareamento.
  const usuarios = useMemo(() => pessoas.data.filter(u => u.role !== 'Dispositivo'), [pessoas.data])

  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  const [criando, setCriando] = useState(false)
  // Holds the id and not the profile, so the editor is given the person as found in the latest
  // list.
  const [editado, setEditado] = useState<string | null>(null)
  // Takes three shapes: null for no invitation, an id for someone in the list, and a ready
  // recipient for an account just created, which can be shown without waiting for the list to
  // contain it.
  const [convidado, setConvidado] = useState<DestinatarioDoConvite | string | null>(null)
  /** Ajusta-se antes de convidar: fechado o editor, o convite volta, com a entrada que a pessoa ficou a ter. */
  const [vaiConvidar, setVaiConvidar] = useState(false)
  // Só nesta página, e só a última: em nenhum outro lugar uma senha fica escrita.
  const [ultimaSenha, setUltimaSenha] = useState({ uid: '', senha: '' })

  const editar = useCallback((perfil: Membro) => setEditado(perfil.id), [])
  const convidar = useCallback((perfil: Membro) => setConvidado(perfil.id), [])
  const emEdicao = usuarios.find(u => u.id === editado)
  // Finds nobody when convidado is null or a ready recipient, so the two invitation windows are
  // never drawn together.
  const perfilConvidado = usuarios.find(u => u.id === convidado)

  // Shared by both invitation windows. The password is handed over only if it belongs to this id:
  // after setting one for person A, opening B's invitation gives undefined.
  const propsDoConvite = (id: string) => ({
    codigoEmpresa: orgId,
    senhaInicial: ultimaSenha.uid === id ? ultimaSenha.senha : undefined,
    aoFechar: () => setConvidado(null),
    // A própria senha se troca com a atual na mão, e não por aqui.
    aoGerarSenha:
      id === uid
        ? undefined
        : async (senha: string) => {
            // Must finish before the password is remembered; if it fails, the invitation does not
            // offer a password that was not set.
            await redefinirSenha(id, senha)
            setUltimaSenha({ uid: id, senha })
          },
  })

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Usuários & Permissões"
        subtitulo="Quem entra no sistema, com que papel e o que pode fazer."
        acoes={
          administra &&
          !carregando &&
          !erro &&
          aba === 'pessoas' && (
            <>
              <OutrasAcoes>
                <PassarParaOModeloNovo usuarios={usuarios} grupos={grupos} />
              </OutrasAcoes>
              <Botao icone={<UserPlus aria-hidden size={16} />} onClick={() => setCriando(true)}>
                Nova pessoa
              </Botao>
            </>
          )
        }
      />
      <Segmentos rotulo="O que ver" valor={aba} opcoes={ABAS} aoMudar={setAba} />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os usuários e os grupos')} />}
      {carregando && aba !== 'sessao' && <Esqueleto linhas={8} altura="h-12" />}
      {!carregando && !erro && aba === 'pessoas' && (
        <ListaDeAcessos
          usuarios={usuarios}
          grupos={grupos}
          aoEditar={administra ? editar : undefined}
          aoConvidar={administra ? convidar : undefined}
        />
      )}
      {!carregando && !erro && aba === 'grupos' && <GruposTab usuarios={usuarios} />}
      {aba === 'sessao' && <SessaoAoFechar />}

      {criando && (
        <NovoAcessoModal
          grupos={listaDeGrupos}
          aoFechar={() => setCriando(false)}
          aoCriar={(destinatario, senha) => {
            setCriando(false)
            // Stored under the new uid, which is how propsDoConvite finds it for the invitation
            // opened next.
            setUltimaSenha({ uid: destinatario.uid, senha })
            setConvidado(destinatario)
          }}
        />
      )}
      {emEdicao && (
        <EditorDePessoa
          key={emEdicao.id}
          perfil={emEdicao}
          grupos={grupos}
          aoFechar={() => {
            setEditado(null)
            // Reopens by id, so the invitation is rebuilt from the profile in the list instead of
            // the recipient made at creation.
            if (vaiConvidar) setConvidado(emEdicao.id)
            // Cleared on every close; otherwise the next person edited would get an invitation
            // nobody asked for.
            setVaiConvidar(false)
          }}
          aoConvidar={() => {
            setVaiConvidar(false)
            setConvidado(emEdicao.id)
          }}
          aoRedefinir={senha => setUltimaSenha({ uid: emEdicao.id, senha })}
        />
      )}
      {typeof convidado === 'object' && convidado && (
        <JanelaDeConvite
          destinatario={convidado}
          {...propsDoConvite(convidado.uid)}
          aoAjustar={() => {
            setConvidado(null)
            // Leaves the note that the editor's aoFechar reads to bring the invitation back.
            setVaiConvidar(true)
            setEditado(convidado.uid)
          }}
        />
      )}
      {perfilConvidado && (
        <ConviteComTelefone
          perfil={perfilConvidado}
          grupo={grupoDaPessoa(perfilConvidado, grupos)}
          {...propsDoConvite(perfilConvidado.id)}
        />
      )}
    </Pagina>
  )
}

type PropsDoConvite = Omit<Parameters<typeof JanelaDeConvite>[0], 'destinatario'>

/**
 * A component of its own so that the employee record is read only while an invitation from the
 * list is open.
 */
function ConviteComTelefone({
  perfil,
  grupo,
  ...resto
}: PropsDoConvite & { perfil: Membro; grupo: Pick<Grupo, 'permissoes'> | null }) {
  // Until the record arrives, or if it has none, the phone is undefined and the window is drawn
  // without it.
  const { data: ficha } = useDoc('funcionarios', perfil.funcionarioId)
  return <JanelaDeConvite destinatario={destinatarioDe(perfil, grupo, ficha?.tel)} {...resto} />
}
