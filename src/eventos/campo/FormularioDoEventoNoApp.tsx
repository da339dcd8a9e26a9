/*
 * Creates or edits one event in a window, depending on whether it receives an event. The options
 * read from the server supply houses, ready crews and functions, and the fields wait for them. A
 * new night takes either a ready crew or counts typed by function; an existing one is edited by
 * counts. On saving, the form is checked, one server action is sent, and the parent is told to
 * reread before the success message returns.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { useLeitura } from '@/data/leituras/useLeitura'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { Selecao, SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { abreAba } from '../direitos'
import type { ModoDeConvite } from '../tipos'
import type { EventoNoCampo } from './eventoNoCampo'
import { eventosAcao } from './eventosAcao'
import { fraseDoServidor } from './fraseDoServidor'
import type { OpcoesDoCampo } from './servidor/eventosAcao.funcao'

/**
 * Each campo is a key of the form, used both to read the field and to write it back.
 */
const HORAS = [
  { campo: 'horaChegada', rotulo: 'Equipe chega' },
  { campo: 'horaInicio', rotulo: 'A casa abre' },
  { campo: 'horaFim', rotulo: 'Fim' },
  { campo: 'horaLiberaSaida', rotulo: 'Libera a saída' },
] as const

const MODOS: readonly { valor: ModoDeConvite; titulo: string; ajuda: string }[] = [
  { valor: 'disponibilidade', titulo: 'Pergunta quem pode', ajuda: 'Você escolhe, um a um.' },
  { valor: 'confirmacao', titulo: 'Por ordem de chegada', ajuda: 'Quem confirma primeiro fica com a vaga.' },
]

/**
 * 'modelo' sends a ready crew's id; 'mao' sends the counts typed for each function.
 */
type Equipe = 'modelo' | 'mao'

/**
 * Joins the functions of the house's client with those under '', which go to every house, and
 * drops repeats. Garçom and Copa joined with Copa and Portaria give Garçom, Copa, Portaria. A
 * house with no client gets the '' ones alone.
 */
const funcoesDaCasa = ({ casas, funcoes }: OpcoesDoCampo, localId: string): string[] => {
  const cliente = casas.find(({ id }) => id === localId)?.clienteId ?? ''
  return [...new Set([...(funcoes[cliente] ?? []), ...(funcoes[''] ?? [])])]
}

/**
 * Used both to fill the form and, on saving, to rebuild what it started with; the two must come
 * from the same rule or untouched fields would look changed. An event's own invitation mode wins
 * over the default drawn from the person's rights.
 */
const inicial = (evento: EventoNoCampo | null, ordemDeChegada: boolean) => ({
  localId: evento?.localId ?? '',
  data: evento?.data ?? hoje(),
  horaChegada: evento?.horaChegada ?? '',
  horaInicio: evento?.horaInicio ?? '',
  horaFim: evento?.horaFim ?? '',
  horaLiberaSaida: evento?.horaLiberaSaida ?? '',
  modoConvite: evento?.modoConvite ?? (ordemDeChegada ? 'confirmacao' : 'disponibilidade'),
})

interface Props {
  /** Nulo, nasce uma noite. */
  evento: EventoNoCampo | null
  aoSalvar: () => void
  aoFechar: () => void
}

export function FormularioDoEventoNoApp({ evento, aoSalvar, aoFechar }: Props) {
  const { ator } = useAuth()
  const ordemDeChegada = !!ator && abreAba(ator, 'eventos-campo-ordem-chegada')
  // Made once when the form opens and kept across renders, so trying again after a failure sends
  // the same chave and not a new one.
  const [chave] = useState(novoId)
  const { atual } = useLeitura('opcoes', () => eventosAcao({ acao: 'opcoes' }))
  const [form, setForm] = useState(() => inicial(evento, ordemDeChegada))
  // An existing event starts, and stays, on counts: the choice between the two is drawn just for a
  // new night.
  const [equipe, setEquipe] = useState<Equipe>(evento ? 'mao' : 'modelo')
  const [modeloId, setModeloId] = useState('')
  // Vagas repeated for one function are added up: 2 and 3 Garçom become a single field with 5.
  const [quantos, setQuantos] = useState<Record<string, number>>(() => {
    const soma: Record<string, number> = {}
    for (const { funcao, quantidade } of evento?.vagas ?? []) soma[funcao] = (soma[funcao] ?? 0) + quantidade
    return soma
  })
  const [mexeuNasVagas, setMexeuNasVagas] = useState(false)
  // Merges over the form as it was in this render, so fields that change together must go in one
  // call; a second call would undo the first.
  const mudar = (mudanca: Partial<typeof form>) => setForm({ ...form, ...mudanca })
  const opcoes = atual?.valor?.opcoes
  const casa = opcoes?.casas.find(({ id }) => id === form.localId)
  // Crews tied to no client suit any house. Until a house is chosen, those are the only ones
  // offered.
  const modelos = opcoes?.modelos.filter(({ clienteId }) => !clienteId || clienteId === casa?.clienteId) ?? []
  // Functions that already have a count come first, so one that the house's list no longer has
  // still shows and can be changed.
  const funcoes = opcoes ? [...new Set([...Object.keys(quantos), ...funcoesDaCasa(opcoes, form.localId)])] : []

  // A count cleared to zero stays in the state but isn't sent: Garçom 3 and Copa 0 yield just
  // Garçom 3.
  const vagas = Object.entries(quantos).flatMap(([funcao, quantidade]) =>
    quantidade > 0 ? [{ funcao, quantidade }] : [],
  )
  // Each rule gives false or a message. The crew rule follows the chosen way, so a missing ready
  // crew doesn't block someone who typed counts.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    localId: !form.localId && 'Escolha a casa.',
    modelo: !evento && equipe === 'modelo' && !modeloId && 'Escolha a equipe (modelo).',
    vagas: equipe === 'mao' && !vagas.length && 'Diga quantas pessoas de cada função você precisa.',
  }))

  async function fazer() {
    // Nothing is sent before the options have been read and the checks pass.
    if (!opcoes || cobrarErros()) return
    const { localId, ...noite } = form
    let avisos: string[] | undefined
    if (evento) {
      // The values the form opened with go along with the new ones, so the server can compare
      // them. The house is left out of both, since editing doesn't offer it.
      const { localId: _, ...eram } = inicial(evento, ordemDeChegada)
      const aoAbrir = { ...eram, vagas: evento.vagas.filter(({ quantidade }) => quantidade > 0) }
      // Counts are sent only if someone typed in them. The form adds up repeated functions, so
      // sending them untouched would turn vagas of 2 and 3 Garçom into one of 5.
      const comVagas = mexeuNasVagas ? { vagas } : {}
      ;({ avisos } = await eventosAcao({ acao: 'editarEvento', eventoId: evento.id, aoAbrir, ...noite, ...comVagas }))
    } else {
      const daEquipe = equipe === 'modelo' ? { modeloId } : { vagas }
      ;({ avisos } = await eventosAcao({ acao: 'criarEvento', chave, localId, ...noite, ...daEquipe }))
    }
    // Reached only when the server call succeeded; a failure leaves by exception, and the window
    // words it through fraseDoErro.
    aoSalvar()
    return [evento ? 'Evento atualizado.' : 'Evento criado. A central já vê na agenda.', ...(avisos ?? [])].join(' ')
  }

  // The invitation mode is offered to those with the right to it, and also on an event already in
  // 'confirmacao', so that its mode stays visible and can be changed.
  return (
    <JanelaDeAcao
      title={evento ? 'Editar o evento' : 'Novo evento'}
      subtitulo={evento?.localNome}
      aoFechar={aoFechar}
      fraseDoErro={erro =>
        fraseDoServidor(erro, evento ? 'Não consegui salvar o evento.' : 'Não consegui criar o evento.')
      }
      principal={{ rotulo: evento ? 'Salvar' : 'Criar o evento', oQueSeFazia: 'salvar o evento', fazer }}
    >
      {atual?.erro && <Aviso gravidade="impede">Não consegui ler as casas. Feche e abra de novo.</Aviso>}
      {!opcoes ? (
        <Esqueleto linhas={5} />
      ) : (
        <>
          {!evento && (
            <CampoForm label="Casa" required error={erros.localId}>
              <SelecaoComBusca
                value={form.localId}
                vazio="Escolha"
                opcoes={opcoes.casas}
                aoEscolher={localId => mudar({ localId })}
              />
            </CampoForm>
          )}
          <CampoForm label="Dia" required>
            <CampoData value={form.data} aoMudar={data => mudar({ data })} />
          </CampoForm>
          <GradeDoFormulario minimo="8rem">
            {HORAS.map(({ campo, rotulo }) => (
              <CampoForm key={campo} label={rotulo}>
                <CampoHora value={form[campo]} aoMudar={hora => mudar({ [campo]: hora })} />
              </CampoForm>
            ))}
          </GradeDoFormulario>
          {(ordemDeChegada || evento?.modoConvite === 'confirmacao') && (
            <CartoesDeOpcao
              rotulo="O convite"
              valor={form.modoConvite}
              opcoes={MODOS}
              aoMudar={modoConvite => mudar({ modoConvite })}
            />
          )}
          {!evento && (
            <Segmentos<Equipe>
              rotulo="A equipe"
              valor={equipe}
              opcoes={{ modelo: 'Equipe pronta', mao: 'Escolher à mão' }}
              aoMudar={setEquipe}
            />
          )}
          {equipe === 'modelo' ? (
            <CampoForm
              label="Equipe pronta"
              required
              error={erros.modelo}
              hint={modelos.length ? undefined : 'Esta casa não tem nenhuma.'}
            >
              <Selecao
                value={modeloId}
                vazio="Escolha"
                opcoes={modelos.map(({ id, nome, pessoas }) => ({ id, nome: `${nome} · ${pessoas} pessoa(s)` }))}
                aoEscolher={setModeloId}
              />
            </CampoForm>
          ) : (
            <GrupoForm label="Quantas pessoas de cada função" error={erros.vagas}>
              <GradeDoFormulario minimo="9rem">
                {funcoes.map(funcao => (
                  <CampoForm key={funcao} label={funcao}>
                    <CampoTexto
                      inputMode="numeric"
                      maxLength={3}
                      value={quantos[funcao] || ''}
                      aoMudar={texto => {
                        // Marks the counts as touched even if the same number is typed again,
                        // which makes the edit send them.
                        setMexeuNasVagas(true)
                        // Keeps digits only: "12a" becomes 12, and an emptied field becomes 0,
                        // which the input shows as blank. Three characters at most keep the count
                        // to 999.
                        setQuantos({ ...quantos, [funcao]: Number(texto.replace(/\D/g, '')) })
                      }}
                    />
                  </CampoForm>
                ))}
              </GradeDoFormulario>
            </GrupoForm>
          )}
        </>
      )}
    </JanelaDeAcao>
  )
}
