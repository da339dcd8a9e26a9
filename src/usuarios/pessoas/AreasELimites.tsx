/*
 * Renders the extra roles, the companies and clients a person is restricted to, the message labels
 * and, for some roles, a switch for creating chat groups. It keeps no state of its own: values
 * arrive in props and changes go back up as partial drafts through `mudar`, except the labels,
 * which travel as raw text through `mudarCrachas`. Extra roles that come from the group are passed
 * down as locked, together with their origin.
 */
import { alternar } from '@/data/empresa/alternar'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import { EmpresasQueVe } from '../grupos/EmpresasQueVe'
import { SeletorDePapeisExtras } from '../grupos/SeletorDePapeisExtras'
import { Fichas } from '../modulos/Fichas'
import type { ContribuicaoDoGrupo } from './contribuicao'
import type { RascunhoDePessoa } from './rascunho'
import type { Vinculos } from './vinculos'

interface Props {
  vinculos: Pick<Vinculos, 'empresas' | 'clientes'>
  rascunho: RascunhoDePessoa
  mudar: (mudanca: Partial<RascunhoDePessoa>) => void
  contribuicao: ContribuicaoDoGrupo | null
  /**
   * `false` means there is nothing to report; a message goes to the companies selector.
   */
  erro: string | false
  /** Como se escrevem, separados por vírgula. */
  crachas: string
  /**
   * Receives the text as typed, not a list, so that a comma or space still being typed isn't
   * swallowed by the parsing.
   */
  mudarCrachas: (texto: string) => void
}

/** As áreas a mais, e as empresas, clientes e conversas a que a pessoa chega. */
export function AreasELimites({ vinculos, rascunho, mudar, contribuicao, erro, crachas, mudarCrachas }: Props) {
  const { empresas, clientes } = vinculos
  const { role, modulos, papeisExtras, empresasPermitidas, clientesPermitidos } = rascunho
  // Team roles get the client list; other roles get it only while they already have clients
  // chosen, so a stored restriction stays visible and can be undone. Without any client to offer,
  // the list is hidden for both.
  const daEquipe = papeisDaEquipe.includes(role)
  return (
    <>
      <SeletorDePapeisExtras
        role={role}
        modulos={modulos}
        papeisExtras={papeisExtras}
        aoMudar={novos => mudar({ papeisExtras: novos })}
        travados={contribuicao?.papeisExtras}
        origemDosTravados={contribuicao?.origem}
      />
      <EmpresasQueVe
        titulo="Empresas que ela vê"
        empresas={empresas}
        escolhidas={empresasPermitidas}
        aoMudar={novas => mudar({ empresasPermitidas: novas })}
        erro={erro}
        doGrupo={contribuicao ?? undefined}
      />
      {(daEquipe || clientesPermitidos.length > 0) && clientes.length > 0 && (
        <section className="flex flex-col gap-2">
          <h5 className="font-medium text-slate-900">Clientes que ela atende</h5>
          <p className="text-xs text-slate-600">Nada marcado = todos.</p>
          <Fichas
            rotulo="Clientes"
            opcoes={clientes}
            escolhidos={clientesPermitidos}
            aoAlternar={id => mudar({ clientesPermitidos: alternar(clientesPermitidos, id) })}
          />
        </section>
      )}
      <CampoForm
        label="Crachás na central de mensagens"
        hint="As conversas com estes rótulos chegam a ela. Separe por vírgula."
      >
        <CampoTexto value={crachas} aoMudar={mudarCrachas} />
      </CampoForm>
      {role !== 'Admin' && daEquipe && (
        <LinhaDeMarcar
          checked={rascunho.criaGruposWhatsapp}
          aoMudar={criaGruposWhatsapp => mudar({ criaGruposWhatsapp })}
        >
          Pode criar grupos de conversa
        </LinhaDeMarcar>
      )}
    </>
  )
}
