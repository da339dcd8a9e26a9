/*
 * Draws the identity part of the form for editing a person: name, role, groups, links to other
 * records and the access switch. It keeps no state of its own: values come from the draft, and
 * each edit goes up through mudar as a partial change. Two blocks depend on the draft, one
 * appearing for a chosen post and the other for a chosen client.
 */
import type { ReactNode } from 'react'
import { postosAtivos } from '@/cadastro/organizacao/situacaoDoPosto'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'
import { idsDosGrupos } from '@/sessao/permissoes/perfil'
import type { Grupo } from '@/sessao/tipos'
import { CampoDoGrupo } from '../grupos/CampoDoGrupo'
import { escolherGrupo, type Membro } from '../grupos/membros'
import { CampoDoPapel } from './CampoDoPapel'
import { LoginDoPosto, PostosDoPortal } from './postosDoLogin'
import type { RascunhoDePessoa } from './rascunho'
import type { Vinculos } from './vinculos'

interface Props {
  /**
   * Supplies only what the draft is not asked for here: the further groups and whether the account
   * was blocked on leaving. That second flag changes the text under the access switch, and only
   * while the draft is inactive.
   */
  perfil: Membro
  grupos: ReadonlyMap<string, Grupo>
  vinculos: Vinculos
  /**
   * Used only when the group changes on someone else's account: escolherGrupo receives it along
   * with the current draft, the new group id and a way to look up a group's role.
   */
  salvo: RascunhoDePessoa
  rascunho: RascunhoDePessoa
  /**
   * Takes just the fields that changed, so the caller has to merge them into the draft. On one's
   * own account a group choice sends grupoId alone, which leaves the role in the draft as it was.
   */
  mudar: (mudanca: Partial<RascunhoDePessoa>) => void
  /** É a conta de quem edita. */
  proprio: boolean
  /**
   * Shown on the client field, whose value is the one it speaks of.
   */
  erroDoCliente?: ReactNode
}

/** Quem é a pessoa, que papel e grupo tem, e a quem está ligada. */
export function PessoaEPapel({ perfil, grupos, vinculos, salvo, rascunho, mudar, proprio, erroDoCliente }: Props) {
  const { pessoas, clientes, postos } = vinculos
  // Skips the first id, the main group, which has its own field. Ids with no matching group drop
  // out: with ids a, b and c, where b is not in the map, the hint names only c. The list comes
  // from the profile, so it does not follow a group newly picked in the draft.
  const gruposExtras = idsDosGrupos(perfil)
    .slice(1)
    .flatMap(id => grupos.get(id)?.nome ?? [])
  // Searches all the posts, not just the active ones offered in the selector, and follows the
  // draft, so the login block changes as soon as another post is picked.
  const posto = postos.find(p => p.id === rascunho.postoId)
  return (
    <>
      <GradeDoFormulario>
        <CampoForm label="Nome">
          <CampoTexto value={rascunho.nome} aoMudar={nome => mudar({ nome })} />
        </CampoForm>
        <CampoDoPapel valor={rascunho.role} aoMudar={novo => mudar({ role: novo })} proprio={proprio} />
        <CampoDoGrupo
          label="Grupo principal"
          hint={gruposExtras.length > 0 && `Também está em: ${gruposExtras.join(', ')}.`}
          grupos={grupos.values()}
          valor={rascunho.grupoId}
          aoMudar={grupoId =>
            mudar(proprio ? { grupoId } : escolherGrupo(salvo, rascunho, grupoId, id => grupos.get(id)?.role))
          }
        />
        <CampoForm label="Colaborador do quadro">
          <SeletorPessoa
            opcoes={pessoas}
            valor={rascunho.funcionarioId}
            permiteVazio
            rotulo="Colaborador do quadro"
            aoMudar={funcionarioId => mudar({ funcionarioId })}
          />
        </CampoForm>
        <CampoForm label="Cliente" hint="Para quem entra no portal do cliente." error={erroDoCliente}>
          <Selecao
            value={rascunho.clienteId}
            aoEscolher={clienteId => mudar({ clienteId })}
            vazio="Nenhum"
            opcoes={clientes}
          />
        </CampoForm>
        <CampoForm label="Posto" hint="Para o celular que fica no posto.">
          <Selecao
            value={rascunho.postoId}
            aoEscolher={postoId => mudar({ postoId })}
            vazio="Nenhum"
            opcoes={postosAtivos(postos, rascunho.postoId)}
          />
        </CampoForm>
      </GradeDoFormulario>
      {posto && <LoginDoPosto posto={posto} cliente={clientes.find(c => c.id === posto.clienteId)} />}
      {rascunho.clienteId && (
        <PostosDoPortal
          clienteId={rascunho.clienteId}
          postos={postos}
          escolhidos={rascunho.postosPermitidos}
          aoMudar={postosPermitidos => mudar({ postosPermitidos })}
        />
      )}
      <LinhaDeMarcar
        checked={rascunho.ativo}
        disabled={proprio}
        aoMudar={ativo => mudar({ ativo })}
        detalhe={
          perfil.bloqueadoNaSaida && !rascunho.ativo
            ? 'Desligou-se sozinho quando a pessoa saiu da empresa. Volta se ela for readmitida.'
            : 'Desligado, a pessoa não entra no sistema nem no aplicativo.'
        }
      >
        Acesso liberado
      </LinhaDeMarcar>
    </>
  )
}
