/*
 * Opens the form that creates, duplicates or edits an event, or the explanation window when the
 * person can't see money and the action would need it. The form keeps one draft, which the
 * sections receive in pieces and change through the same merge function. Saving checks the draft,
 * then sends it to the server with a request key and any extra dates. The reply either closes the
 * window or asks for a reason to include people out of hours, and that reason goes back through
 * the same save function as a new request.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { ListaDeDatas } from '@/data/ui/formulario/ListaDeDatas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { usePodeVerValores } from '@/sessao/usePodeVerValores'
import { nomeDoEvento } from '../agenda/alertas'
import type { DadosDosEventos } from '../noite/useDadosDosEventos'
import { useFuncoesDosEventos } from '../noite/useEventosConfig'
import type { Evento } from '../tipos'
import { EquipeDoFormulario } from './EquipeDoFormulario'
import { ExplicacaoSemValores } from './ExplicacaoSemValores'
import { errosDoEvento, type FormularioDoEvento as Formulario, formularioDoEvento } from './formularioDoEvento'
import { JanelaForaDaHora } from './JanelaForaDaHora'
import { MateriaisDoEvento } from './MateriaisDoEvento'
import { ModelosDeEquipe } from './ModelosDeEquipe'
import type { RespostaDoEvento } from './servidor/gravarNoites'
import { VagasDoEvento } from './VagasDoEvento'
import { VagasPelaTabela } from './VagasPelaTabela'

/**
 * The import sits inside a type, so it gives the call its argument and reply types and is erased
 * at build time; the text is what names the function to call.
 */
const gravarEvento = noServidor<typeof import('./servidor/gravarEvento.funcao')>('gravarEvento')

/**
 * These ids must match the ids of the SecaoDoFormulario blocks rendered below; a section added in
 * one place has to be added in the other.
 */
const SECOES = [
  { id: 'noite', titulo: 'A noite' },
  { id: 'vagas', titulo: 'Vagas' },
  { id: 'equipe', titulo: 'Equipe' },
  { id: 'convite', titulo: 'Convite e notas' },
]

/**
 * The literal types kept by as const let the chosen valor go straight into form.modoConvite
 * without a cast.
 */
const MODOS = [
  { valor: 'confirmacao', titulo: 'Confirmar presença', ajuda: 'Quem foi escalado diz se vai.' },
  { valor: 'disponibilidade', titulo: 'Ver quem pode', ajuda: 'Quem quiser se oferece, e você escolhe.' },
] as const

interface Props {
  /** Nulo num evento novo. */
  evento: Evento | null
  /**
   * With this set, evento is the source to copy from, not the event to change.
   */
  copia?: boolean
  dados: DadosDosEventos
  aoFechar: () => void
}

/**
 * Editing is tested first because its reply also carries ids, and the sentences after it speak of
 * creation. The dates are used just for the plural: two ids with the 14th and the 21st of March
 * name both days.
 */
function fraseDoSalvo({ ids }: RespostaDoEvento, datas: readonly string[], editando: boolean): string {
  if (editando) return 'Evento atualizado.'
  if (ids.length === 1) return 'Evento criado — escale a equipe e libere o check-in no local.'
  return `${ids.length} eventos criados (${datas.map(diaEMes).join(', ')}) — mesma equipe em todos.`
}

/**
 * Lives apart from JanelaDoEvento so that the draft and its hooks start after the permission
 * choice has been made.
 */
function EventoAberto({ evento, copia = false, dados, aoFechar }: Props) {
  const { locais, precos, prestadores } = dados
  // Null for both a new event and a copy, so the rest of the component asks this one value whether
  // it is editing. A copy still fills its draft from evento, but is sent without an eventoId.
  const editando = copia ? null : evento
  const veValores = usePodeVerValores()
  const funcoes = useFuncoesDosEventos()
  const notify = useToast()
  // The draft is built by a function given to the hook, with today as the date to start from.
  // salvo goes back to the server on an edit, and alterado feeds the window's mark of unsaved
  // changes.
  const { form, mudar: trocar, salvo, alterado } = useRascunho(() => formularioDoEvento(evento, diaDeHoje(), copia))
  // Identifies one save request. It stays the same after a failed attempt, so pressing save again
  // repeats the same request instead of making a second one.
  const [chave, setChave] = useState(() => crypto.randomUUID())
  // Kept outside the draft, which is why the window adds its own length test to alterado. A row
  // added and still blank already counts as a change.
  const [outrasDatas, setOutrasDatas] = useState<string[]>([])
  // Holds the server's question while it waits for a reason; null means nothing was asked, and the
  // second window is not rendered.
  const [foraDaHora, setForaDaHora] = useState<RespostaDoEvento['foraDaHora'] | null>(null)
  const { gravar, gravando } = useGravacao({ frase: erro => mensagemDeErro(erro, 'salvar o evento') })
  const { erros, cobrarErros } = useErrosDoFormulario(() => {
    // The second argument answers whether the chosen place exists in the loaded list. valores is
    // taken out of the errors so that it can be dropped for people who can't see money and so
    // couldn't correct it.
    const { valores, ...outros } = errosDoEvento(form, id => locais.some(l => l.id === id))
    // A quem não vê dinheiro, os valores das vagas nem chegam: o servidor confere os que estão guardados.
    return { ...outros, valores: veValores && valores }
  })
  // Merges into the latest draft, not the one from this render, so two changes made in a row don't
  // undo each other.
  const mudar = (mudanca: Partial<Formulario>) => trocar(antes => ({ ...antes, ...mudanca }))
  // Undefined until a place is chosen. Team models, table prices and the name shown in the
  // out-of-hours window depend on it.
  const local = locais.find(l => l.id === form.localId)

  // Runs twice when the server asks for a reason: first with no motivo, then with the one typed in
  // JanelaForaDaHora.
  async function salvar(motivo = '') {
    if (cobrarErros()) return
    // Blank rows are dropped before sending, and an edit sends no extra dates because it touches
    // one event.
    const datas = editando ? [] : outrasDatas.filter(Boolean)
    // Tells an answered question apart from a finished save, since both leave the recording
    // function without an error.
    let espera = false
    const feito = await gravar(async () => {
      // An edit also sends the form as it was when opened, next to the edited one, so the server
      // has both sides to compare. A new event or a copy sends neither this nor an id.
      const aoAbrir = editando ? { aoAbrir: salvo, eventoId: editando.id } : {}
      const resposta = await gravarEvento({ chave, datas, form, motivo, ...aoAbrir })
      if (resposta.foraDaHora) {
        // A resposta à pergunta é outro pedido: o mesmo daria outra vez esta.
        setChave(crypto.randomUUID())
        // Opens the question over the form, which stays mounted with the draft intact. Closing the
        // question just clears this state and returns to the form.
        setForaDaHora(resposta.foraDaHora)
        espera = true
        return ''
      }
      // These people answered through the link after the form was opened, so the person saving is
      // told that the roster differs from what they sent.
      if (resposta.mantidas)
        notify(`${resposta.mantidas} pessoa(s) confirmaram pelo link enquanto você editava — mantive na escala.`)
      for (const aviso of resposta.avisos) notify(aviso)
      // The main date joins the extra ones and repeats collapse: 2026-03-14 with 2026-03-21 and
      // 2026-03-14 gives two dates. Plain text sorting puts them in calendar order because year
      // comes first.
      return fraseDoSalvo(resposta, [...new Set([form.data, ...datas])].sort(), !!editando)
    })
    // After a failure or a pending question the window stays open, so nothing typed is lost.
    if (feito && !espera) aoFechar()
  }

  return (
    <>
      <FormularioEmJanela
        aoFechar={aoFechar}
        alterada={alterado || outrasDatas.length > 0}
        tipo={editando ? 'Evento' : undefined}
        titulo={editando ? nomeDoEvento(editando) : copia ? 'Duplicar evento' : 'Novo evento'}
        secoes={SECOES}
        principal={{ rotulo: editando ? 'Salvar evento' : 'Criar evento', gravando, aoClicar: salvar }}
      >
        <SecaoDoFormulario id="noite" titulo="A noite">
          <GradeDoFormulario>
            <CampoForm label="Local" required error={erros.localId}>
              <Selecao
                value={form.localId}
                opcoes={locais.filter(l => l.status !== 'Inativo' || l.id === form.localId)}
                semOpcoes={SEM_CADASTRO.casa}
                ordenar
                buscar
                aoEscolher={localId => mudar({ localId })}
              />
            </CampoForm>
            <CampoForm label="Nome do evento">
              <CampoTexto maxLength={160} value={form.nome} aoMudar={nome => mudar({ nome })} />
            </CampoForm>
            <CampoForm label="Data" required>
              <CampoData value={form.data} aoMudar={data => mudar({ data })} />
            </CampoForm>
            <CampoForm label="Chegada da equipe">
              <CampoHora value={form.horaChegada} aoMudar={horaChegada => mudar({ horaChegada })} />
            </CampoForm>
            <CampoForm label="Início" error={erros.horaInicio}>
              <CampoHora value={form.horaInicio} aoMudar={horaInicio => mudar({ horaInicio })} />
            </CampoForm>
            <CampoForm label="Fim" hint="Antes do início é da madrugada seguinte.">
              <CampoHora value={form.horaFim} aoMudar={horaFim => mudar({ horaFim })} />
            </CampoForm>
            <CampoForm label="Libera a saída às" hint="Antes disso a porta não faz check-out.">
              <CampoHora value={form.horaLiberaSaida} aoMudar={horaLiberaSaida => mudar({ horaLiberaSaida })} />
            </CampoForm>
          </GradeDoFormulario>
          {!editando && (
            <ListaDeDatas
              datas={outrasDatas}
              aoMudar={setOutrasDatas}
              rotulo="Outra data"
              remover="Remover a outra data"
              adicionar="Criar também em outra data"
            />
          )}
        </SecaoDoFormulario>
        <SecaoDoFormulario id="vagas" titulo="Vagas">
          {veValores ? (
            <>
              <ModelosDeEquipe form={form} local={local} aoAplicar={trocar} />
              <VagasPelaTabela
                local={local}
                precos={precos}
                vagas={form.vagas}
                veValores={veValores}
                guardada={editando}
                aoMudar={vagas => mudar({ vagas })}
              />
              <VagasDoEvento
                vagas={form.vagas}
                funcoes={funcoes}
                prestadores={prestadores}
                erro={erros.vagas || erros.valores}
                aoMudar={vagas => mudar({ vagas })}
              />
            </>
          ) : (
            <ul className="text-sm text-slate-700">
              {form.vagas.map((v, i) => (
                <li key={i}>
                  {v.quantidade} × {[v.funcao, v.rotulo].filter(Boolean).join(' · ')}
                </li>
              ))}
            </ul>
          )}
        </SecaoDoFormulario>
        <SecaoDoFormulario id="equipe" titulo={`Equipe (${form.escalados.length})`}>
          <EquipeDoFormulario
            vagas={form.vagas}
            escalados={form.escalados}
            prestadores={prestadores}
            veValores={veValores}
            aoMudar={escalados => mudar({ escalados })}
          />
        </SecaoDoFormulario>
        <SecaoDoFormulario id="convite" titulo="Convite e notas">
          <CartoesDeOpcao
            rotulo="O que o link do convite pergunta"
            valor={form.modoConvite}
            opcoes={MODOS}
            aoMudar={modoConvite => mudar({ modoConvite })}
          />
          <CampoForm label="Texto do convite" hint="Vai em todos os convites: traje, ponto de encontro, o que levar.">
            <CaixaDeTexto
              rows={3}
              maxLength={3000}
              value={form.descricaoConvite}
              aoMudar={descricaoConvite => mudar({ descricaoConvite })}
            />
          </CampoForm>
          <CampoForm label="Observações internas">
            <CaixaDeTexto
              rows={3}
              maxLength={5000}
              value={form.observacoes}
              aoMudar={observacoes => mudar({ observacoes })}
            />
          </CampoForm>
          {veValores && <MateriaisDoEvento materiais={form.materiais} aoMudar={materiais => mudar({ materiais })} />}
        </SecaoDoFormulario>
      </FormularioEmJanela>
      {foraDaHora && (
        <JanelaForaDaHora
          pedido={foraDaHora}
          evento={local ? nomeDoEvento({ localNome: local.nome, nome: form.nome }) : form.nome}
          gravando={gravando}
          aoIncluir={motivo => void salvar(motivo)}
          aoFechar={() => setForaDaHora(null)}
        />
      )}
    </>
  )
}

/** Criar e duplicar levam dinheiro; quem não o vê muda horários, notas e gente. */
export function JanelaDoEvento(props: Props) {
  // Without this permission the form still opens for an existing event, but its openings become a
  // read-only list and the materials are left out.
  const veValores = usePodeVerValores()
  // A copy is refused even though it has an evento, because it creates a new one. An event with
  // copia set gives duplicar; no event and no copia gives criar.
  if (!veValores && (!props.evento || props.copia))
    return <ExplicacaoSemValores acao={props.copia ? 'duplicar' : 'criar'} aoFechar={props.aoFechar} />
  return <EventoAberto {...props} />
}
