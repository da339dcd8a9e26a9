/*
 * Draws the part of the reminder form that picks the recipients and shows straight away whom the
 * choice reaches. The mode selects one of three id lists inside destinatarios, and the checkboxes
 * edit that list while the other two keep their ids, so switching modes and coming back loses no
 * marks. Nothing is held in local state: each change goes up through aoMudar as a complete new
 * destinatarios object, and the next render starts from what the parent passes back.
 */
import { onde } from '@nuvem/cliente/banco'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useAmbiente, useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import { pessoaDoAmbiente, type Usuario } from '../aprovar/pessoaDoAmbiente'
import { type AlertaDeConciliacao, destinatariosDoAlerta, podeReceberOAlerta } from './alertaDeConciliacao'

type Destinatarios = AlertaDeConciliacao['destinatarios']

const MODOS = [
  { valor: 'financeiro', titulo: 'O Financeiro', ajuda: 'Quem tem esse papel, e mais quem você marcar.' },
  { valor: 'grupos', titulo: 'Grupos', ajuda: 'Quem estiver nos grupos marcados.' },
  { valor: 'usuarios', titulo: 'Pessoas', ajuda: 'Só quem você marcar.' },
] as const

interface PropsDasMarcas<Id> {
  legenda: string
  opcoes: readonly { id: Id; nome: string }[]
  marcados: readonly Id[]
  erro?: string | false | null
  aoMudar: (marcados: Id[]) => void
}

/**
 * Controlled by the parent: a click yields a new array, with the id appended or filtered out, and
 * marcados stays untouched. An id in marcados that matches no option has no box to show it, yet it
 * survives the other clicks.
 */
export function Marcas<Id extends string | number>({ legenda, opcoes, marcados, erro, aoMudar }: PropsDasMarcas<Id>) {
  return (
    <GrupoForm label={legenda} error={erro}>
      <div className="flex flex-wrap gap-x-5">
        {opcoes.map(({ id, nome }) => (
          <LinhaDeMarcar
            key={id}
            checked={marcados.includes(id)}
            aoMudar={marcado => aoMudar(marcado ? [...marcados, id] : marcados.filter(outro => outro !== id))}
          >
            {nome}
          </LinhaDeMarcar>
        ))}
        {!opcoes.length && <p className="py-2 text-sm text-slate-600">Nada para marcar.</p>}
      </div>
    </GrupoForm>
  )
}

export function QuemRecebe({
  alerta,
  erro,
  aoMudar,
}: {
  alerta: AlertaDeConciliacao
  erro?: string | false | null
  aoMudar: (quem: Destinatarios) => void
}) {
  const orgId = useAmbiente()
  const usuarios = useCollection<Usuario>('usuarios', onde('role', 'in', papeisDaEquipe))
  const grupos = useCollection('grupos')
  const { carregando, erro: falha } = estadoDasLeituras(usuarios, grupos)
  // Holds back the notice until both reads have succeeded; with lists still empty it would claim
  // that nobody receives the reminder.
  const lidos = !carregando && !falha
  const { destinatarios } = alerta
  // Groups go in before the filter because permissions can come from them. Whoever fails
  // podeReceberOAlerta is not offered as an option in the first place.
  const pessoas = usuarios.data.map(um => pessoaDoAmbiente(um, grupos.data, orgId)).filter(podeReceberOAlerta)
  const comoOpcao = ({ uid, nome }: (typeof pessoas)[number]) => ({ id: uid, nome })
  // The Financeiro role already receives in this mode, so a box for such a person would change
  // nothing.
  const deFora = pessoas.filter(({ role }) => role !== 'Financeiro')
  const { campo, legenda, opcoes } = {
    financeiro: { campo: 'tambem' as const, legenda: 'Avisar também', opcoes: deFora.map(comoOpcao) },
    grupos: { campo: 'grupoIds' as const, legenda: 'Quais grupos', opcoes: grupos.data },
    usuarios: { campo: 'uids' as const, legenda: 'Quais pessoas', opcoes: pessoas.map(comoOpcao) },
  }[destinatarios.modo]
  const nomes = destinatariosDoAlerta(pessoas, alerta).map(({ nome }) => nome)
  const mudar = (campos: Partial<Destinatarios>) => aoMudar({ ...destinatarios, ...campos })
  return (
    <>
      <CartoesDeOpcao
        rotulo="Quem recebe"
        valor={destinatarios.modo}
        opcoes={MODOS}
        aoMudar={modo => mudar({ modo })}
      />
      <Marcas
        legenda={legenda}
        opcoes={opcoes.toSorted((a, b) => compararTexto(a.nome, b.nome))}
        marcados={destinatarios[campo]}
        erro={erro}
        aoMudar={ids => mudar({ [campo]: ids })}
      />
      <LinhaDeMarcar checked={destinatarios.incluirAdmins} aoMudar={incluirAdmins => mudar({ incluirAdmins })}>
        Incluir sempre os administradores
      </LinhaDeMarcar>
      {lidos && (
        <Aviso gravidade={nomes.length ? 'info' : 'atencao'} papel="status">
          {nomes.length ? `Recebem: ${nomes.join(', ')}.` : 'Assim ninguém recebe o lembrete.'} Só recebe quem pode
          abrir a conciliação bancária.
        </Aviso>
      )}
    </>
  )
}
