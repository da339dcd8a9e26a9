/*
 * Creates or edits a posto in one form split into sections. A single draft holds all the values,
 * and the sections receive the same form, errors and change function, so an edit in one is visible
 * to the others. On an existing posto, some changes need the day from which they hold, and an
 * extra section then asks for it. Saving checks the errors, settles that day and the initial
 * headcount, writes, closes the window and, for a new posto, tells the caller its id.
 */
import { useState } from 'react'
import { POSTO_ATIVO, POSTO_INATIVO } from '@/cadastro/organizacao/situacaoDoPosto'
import { useParametrosDP } from '@/cadastro/parametros'
import type { Cliente } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { desdeQuandoAoAbrir, type RespostaDesdeQuando } from '@/data/ui/formulario/respostaDesdeQuando'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { CobradoPeloPosto } from '@/faturamento/contratos/CobradoPeloPosto'
import type { Contrato } from '@/faturamento/tipos'
import { useAuth } from '@/sessao/contexto'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import { localPeloContrato } from '../jornada/localDoPosto'
import type { Posto, RiscoDoPosto } from '../tipos'
import { abrirPosto, errosDoPosto, type PropsDaSecao } from './formularioDoPosto'
import { camposComData, erroDaMudanca } from './mudancaComData'
import { SecaoDaConvencao } from './SecaoDaConvencao'
import { SecaoDaMudanca } from './SecaoDaMudanca'
import { SecaoDoRisco } from './SecaoDoRisco'
import { SecaoDosBeneficios } from './SecaoDosBeneficios'
import { SecaoDosFeriados } from './SecaoDosFeriados'
import { SecoesDoLugar } from './SecoesDoLugar'
import { fraseDaFalha, previstosAoCriar, salvarPosto } from './salvarPosto'

/**
 * "as const" keeps each valor as a literal type instead of a plain string, so the cards' choice
 * can be typed as one of the two.
 */
const REGIMES = [
  { valor: 'aberto', titulo: 'Toda a equipe lotada', ajuda: 'O relógio e as rondas esperam qualquer pessoa do posto.' },
  { valor: 'escala', titulo: 'Só quem está na agenda', ajuda: 'Valem os turnos publicados para aquela hora.' },
] as const

interface Cadastros {
  clientes: readonly Cliente[]
  contratos: readonly Contrato[]
}

/** O contrato ativo do cliente, quando é um só. */
function unicoContratoDe(clienteId: string, contratos: readonly Contrato[]): string {
  // Only the first two matches are taken, since a second is enough to make the choice ambiguous.
  // One active contract gives its id; none, or two, give an empty string and leave the choice to
  // the user.
  const [contrato, outro] = contratos.filter(
    contrato => contrato.clienteId === clienteId && contrato.status === 'Ativo',
  )
  return contrato && !outro ? contrato.id : ''
}

/**
 * A new client replaces the contract too, because the old one belongs to the previous client;
 * picking the same client again does nothing, so a contract chosen by hand survives. The contract
 * options are the client's own plus the one already selected, whoever it belongs to, as the field
 * would otherwise hold a value it can't show. Contracts that are not active stay on offer, with
 * their status in the label.
 */
const SecaoDaIdentificacao = ({
  form,
  erros,
  mudar,
  fechaEm,
  clientes,
  contratos,
}: PropsDaSecao & Cadastros & Pick<Posto, 'fechaEm'>) => (
  <SecaoDoFormulario id="identificacao" titulo="Identificação">
    <GradeDoFormulario>
      <CampoForm label="Nome do posto" required error={erros.nome}>
        <CampoTexto value={form.nome} aoMudar={nome => mudar({ nome })} />
      </CampoForm>
      <CampoForm label="Cliente" required error={erros.clienteId}>
        <Selecao
          value={form.clienteId}
          onChange={({ target: { value } }) =>
            value !== form.clienteId && mudar({ clienteId: value, contratoId: unicoContratoDe(value, contratos) })
          }
          vazio="Escolha o cliente"
          semOpcoes={SEM_CADASTRO.cliente}
          opcoes={clientes}
        />
      </CampoForm>
      <CampoForm label="Contrato">
        <Selecao
          value={form.contratoId}
          aoEscolher={contratoId => mudar({ contratoId })}
          vazio="Sem contrato"
          opcoes={contratos
            .filter(({ id, clienteId }) => clienteId === form.clienteId || id === form.contratoId)
            .map(({ id, numero, descricao, status }) => ({
              id,
              nome: [numero, descricao, status !== 'Ativo' && status].filter(Boolean).join(' · '),
            }))}
        />
      </CampoForm>
      <CampoForm label="Situação" hint={fechaEm && `Fecha em ${diaBr(fechaEm)}, com o contrato.`}>
        <Selecao value={form.status} aoEscolher={status => mudar({ status })} opcoes={[POSTO_ATIVO, POSTO_INATIVO]} />
      </CampoForm>
    </GradeDoFormulario>
    <CartoesDeOpcao
      rotulo="Quem é esperado no posto"
      valor={form.regimeEscala}
      opcoes={REGIMES}
      aoMudar={regimeEscala => mudar({ regimeEscala })}
    />
  </SecaoDoFormulario>
)

interface Props extends Cadastros {
  /** Nulo para criar um. */
  posto: Posto | null
  /**
   * Looked up by posto id.
   */
  riscos: ReadonlyMap<string, RiscoDoPosto>
  /** Todos os que a pessoa vê. */
  postos: readonly Posto[]
  aoFechar: () => void
  /**
   * Called after aoFechar, and only if the window was opened without a posto.
   */
  aoCriar: (id: string) => void
}

export function JanelaDoPosto({ posto, riscos, clientes, contratos, postos, aoFechar, aoCriar }: Props) {
  const { ator } = useAuth()
  const { gravar, gravando: salvando } = useGravacao({ frase: fraseDaFalha })
  const { config } = useParametrosDP()
  // Null until a new posto gets its id during saving. If the save fails after that, the window
  // carries on as an edit, and the next attempt passes this id along instead of asking for another
  // creation.
  const [id, setId] = useState(posto?.id ?? null)
  const risco = riscos.get(id ?? '')
  const rascunho = useRascunho(() => abrirPosto(posto, risco))
  // aoAbrir is the baseline: the dated changes, the errors and the save all compare the form with
  // it.
  const { form, salvo: aoAbrir, alterado } = rascunho
  // Holds only an answer the user gave. The default is derived below on each render and not stored
  // here, so it can follow the fields being changed.
  const [respondido, responder] = useState<RespostaDesdeQuando>(null)
  // A new posto has no past to protect, so the list stays empty and the date is not asked for,
  // even once a save attempt has set an id.
  const comData = posto ? camposComData(aoAbrir, form) : []
  // Fechado "desde sempre", o posto daria faltas a quem lá trabalhou: do dia em que fecha, ou reabre, só a pessoa sabe.
  const desdeQuando = respondido ?? (comData.includes('status') ? null : desdeQuandoAoAbrir(posto?.criadoEm))
  // The date is demanded only while some dated field is changed; when that list empties, the
  // demand goes with it.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    ...errosDoPosto({ form, aoAbrir, risco }, hoje()),
    desdeQuando: comData.length > 0 && erroDaMudanca(desdeQuando, hoje()),
  }))
  const secao: PropsDaSecao = {
    form,
    erros,
    // Sections send just the fields they change, and the rest of the draft is kept. A change of
    // status also discards the given day, while changes to other fields leave it standing.
    mudar(mudanca) {
      // O que se tinha respondido era de outra mudança.
      if ('status' in mudanca) responder(null)
      rascunho.mudar(atual => ({ ...atual, ...mudanca }))
    },
  }
  // Governs the benefits section, both in the index and in the body, and travels with the edit to
  // salvarPosto. Without a session it is false.
  const daFolha = !!ator && temPapel(ator, 'Admin', 'RH', 'Financeiro')

  async function salvar() {
    if (cobrarErros()) return
    // Stays undefined when no dated field changed, even if an earlier answer is still in state.
    const valeDesde = comData.length ? (desdeQuando ?? undefined) : undefined
    // A plain variable is needed besides the state: setId takes effect in the next render, so
    // after the await the id seen by this function would still be null and aoCriar would have
    // nothing to report.
    let salvo = id
    const guardarId = (novo: string) => {
      salvo = novo
      setId(novo)
    }
    // The starting headcount is worked out only when there is no id yet; later edits send
    // undefined. A contract with 8 Vigilantes and no other posto gives the new one those 8.
    const previstos = id ? undefined : previstosAoCriar(form.contratoId, contratos, postos)
    const edicao = { form, aoAbrir, risco, daFolha, valeDesde, previstos }
    // On failure the function stops here, and the window stays open with the draft as typed.
    if (!(await gravar(() => salvarPosto(edicao, id, guardarId)))) return
    aoFechar()
    // Tests posto and not id, because id may have been filled in by an earlier attempt while this
    // is still a creation for the caller.
    if (!posto && salvo) aoCriar(salvo)
  }

  // The section index and the sections below it repeat the same conditions, daFolha for benefits
  // and comData for the dated change; altering one side alone would leave an entry without a
  // section or the reverse. The title uses the name the posto came with and does not follow the
  // typing, while the type and the button's wording follow id.
  return (
    <FormularioEmJanela
      tipo={id ? 'Posto de serviço' : undefined}
      titulo={posto?.nome ?? 'Novo posto'}
      alterada={alterado}
      aoFechar={aoFechar}
      secoes={[
        { id: 'identificacao', titulo: 'Identificação' },
        { id: 'cerca', titulo: 'Cerca' },
        { id: 'endereco', titulo: 'Endereço', alerta: form.endereco.origem === 'sugerido' },
        { id: 'feriados', titulo: 'Lugar e feriados' },
        { id: 'convencao', titulo: 'Convenção' },
        ...(daFolha ? [{ id: 'beneficios', titulo: 'Benefícios' }] : []),
        { id: 'risco', titulo: 'Risco e laudo' },
        ...(comData.length ? [{ id: 'mudanca', titulo: 'O que mudou', alerta: desdeQuando === null }] : []),
      ]}
      principal={{
        rotulo: id ? 'Salvar' : 'Criar posto',
        gravando: salvando,
        disabled: !ator || !atorPode(ator, id ? 'editar' : 'inserir'),
        aoClicar: salvar,
      }}
    >
      <SecaoDaIdentificacao {...secao} fechaEm={posto?.fechaEm} clientes={clientes} contratos={contratos} />
      <SecoesDoLugar {...secao} doCliente={clientes.find(({ id }) => id === form.clienteId)?.enderecoFiscal} />
      <SecaoDosFeriados
        {...secao}
        config={config}
        doContrato={id ? localPeloContrato(id, contratos) : null}
        daFolha={daFolha}
      />
      <SecaoDaConvencao {...secao} />
      {daFolha && (
        <SecaoDosBeneficios
          {...secao}
          config={config}
          empresaId={contratos.find(contrato => contrato.id === form.contratoId)?.empresaId ?? ''}
        />
      )}
      <SecaoDoRisco {...secao} aoAbrir={aoAbrir} risco={risco} posto={posto} />
      {comData.length > 0 && (
        <SecaoDaMudanca
          campos={comData}
          aoAbrir={aoAbrir}
          clientes={clientes}
          contratos={contratos}
          valor={desdeQuando}
          aoMudar={responder}
          error={erros.desdeQuando}
        >
          {posto && comData.includes('clienteId') && (
            <CobradoPeloPosto posto={posto} clienteId={form.clienteId} desdeQuando={desdeQuando} />
          )}
        </SecaoDaMudanca>
      )}
    </FormularioEmJanela>
  )
}
