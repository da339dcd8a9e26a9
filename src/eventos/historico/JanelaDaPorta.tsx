/*
 * Shows what was recorded at an event's door: photos, occurrences and refused attempts, one view
 * at a time, plus a block with one person's door history across events. Photos come through a
 * collection hook and can be deleted by those with the right; occurrences and attempts are read
 * once. Both attempt lists share one hook, scoped by event or by person, and one row component.
 * That hook gives null while reading and an empty list after a failure, so its callers look at the
 * error before they say nothing was found.
 */
import { onde } from '@nuvem/cliente/banco'
import { RefreshCw, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { horaDoInstante, paraISO } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr, diaEMes } from '@/data/calendario/textos'
import { deleteItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { useLeitura } from '@/data/leituras/useLeitura'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { nomeDoEvento } from '../agenda/alertas'
import type { PropsDoGesto } from '../agenda/gestos'
import { cuidaDaOperacao } from '../direitos'
import { agruparOcorrencias } from '../ocorrencias/agruparOcorrencias'
import { fotosPorPessoa, textoDoVeredito } from '../porta/fotoProva'
import { historicoDePortaPorEvento, type LinhaDaTentativa, linhasDasTentativas } from '../porta/tentativas'
import type { FotoDeConferencia, OcorrenciaDoEvento, PresencaDeEvento, TentativaDePorta } from '../tiposDaNoite'

/**
 * The keys are the values `vista` can hold, so a view added here also needs its own branch in the
 * window.
 */
const VISTAS = { fotos: 'Fotos', ocorrencias: 'Ocorrências', negadas: 'Tentativas' }

/** O que a porta e a coordenação guardaram da noite. */
export function JanelaDaPorta({ evento, aoFechar }: PropsDoGesto) {
  // Only the chosen view is mounted. The others don't read until opened, and leaving a view drops
  // its local state, such as which occurrence photo was open.
  const [vista, setVista] = useState<keyof typeof VISTAS>('fotos')
  return (
    <Janela
      open
      size="lg"
      title="Equipe e porta"
      subtitulo={nomeDoEvento(evento)}
      aoFechar={aoFechar}
      footer={<BotaoCancelar>Fechar</BotaoCancelar>}
    >
      <div className="mb-4" data-sem-aviso>
        <Segmentos rotulo="O que mostrar" opcoes={VISTAS} valor={vista} aoMudar={setVista} />
      </div>
      {vista === 'fotos' && <FotosDoEvento eventoId={evento.id} />}
      {vista === 'ocorrencias' && <OcorrenciasDoEvento eventoId={evento.id} />}
      {vista === 'negadas' && <TentativasDoEvento eventoId={evento.id} />}
    </Janela>
  )
}

function FotosDoEvento({ eventoId }: { eventoId: string }) {
  const { ator } = useAuth()
  const { data: fotos, carregando, erro } = useCollection('eventos_fotos', onde('eventoId', '==', eventoId))
  const { gravar, gravando } = useGravacao({ frase: () => 'Erro ao apagar.' })
  // Question and deletion run inside the same `gravar` call, so a failure in either goes through
  // the one error phrase given above.
  const apagar = (foto: FotoDeConferencia) =>
    gravar(async () => {
      const sim = await pedirConfirmacao({
        titulo: `Apagar a foto de ${foto.tipo === 'saida' ? 'saída' : 'entrada'}?`,
        tom: 'perigo',
        mensagem: 'Ela é a prova de que a pessoa esteve no evento — apague só se foi registrada por engano.',
        detalhes: [
          { rotulo: 'Prestador', valor: foto.prestadorNome },
          { rotulo: 'Evento', valor: [foto.eventoNome, foto.localNome].filter(Boolean).join(' · ') || '—' },
          {
            rotulo: 'Registro',
            valor: `${diaBr(foto.data)} às ${horaDoInstante(foto.em)} · ${foto.origem === 'cpf' ? 'pelo CPF' : 'pelo rosto'}`,
          },
        ],
        aviso: 'Apagar não tem volta: a foto deixa de existir como prova.',
        confirmar: 'Apagar a foto',
        cancelar: 'Manter',
      })
      // Declining returns null before anything is deleted; the success text is reached only after
      // `deleteItem` has resolved.
      if (!sim) return null
      await deleteItem('eventos_fotos', foto.id)
      return 'Foto apagada.'
    })
  // The error is tested before the empty list, or a failed read would be shown as an event without
  // photos. The empty state also serves the wait, with its title switched by `carregando`.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as fotos')} />
  if (!fotos.length)
    return (
      <Vazio
        titulo={carregando ? 'Buscando…' : 'Nenhuma foto'}
        dica="O tablet da porta fotografa quem entra ou sai pelo CPF."
      />
    )
  // `toSorted` copies the list, leaving the hook's data in its own order, and hands the photos
  // over from oldest to newest. A person may have just one of the two passages; the missing one is
  // skipped. The delete handler is passed only to someone with the `excluir` right, and its
  // absence is what hides the button.
  return (
    <ul className="grid gap-3 sm:grid-cols-2">
      {fotosPorPessoa(fotos.toSorted((a, b) => a.em.localeCompare(b.em))).map(
        ({ prestadorId, prestadorNome, entrada, saida, suspeita }) => (
          <li
            key={prestadorId}
            className={juntarClasses(
              'rounded-lg border p-3 text-sm',
              suspeita ? 'border-red-300 bg-red-50' : 'border-slate-200',
            )}
          >
            <p className="font-medium text-slate-900">{prestadorNome}</p>
            <div className="mt-2 grid grid-cols-2 gap-3">
              {[entrada, saida].map(
                foto =>
                  foto && (
                    <FotoDaPassagem
                      key={foto.id}
                      foto={foto}
                      aoApagar={cuidaDaOperacao(ator, 'excluir') ? () => void apagar(foto) : undefined}
                      ocupado={gravando}
                    />
                  ),
              )}
            </div>
          </li>
        ),
      )}
    </ul>
  )
}

interface PropsDaFoto {
  foto: FotoDeConferencia
  /**
   * Left out when the viewer may not delete; no button is drawn then.
   */
  aoApagar?: () => void
  /**
   * Comes from the list and not from the photo, so one deletion under way disables the button on
   * all of them.
   */
  ocupado: boolean
}

/**
 * A passage can be on record without an image, and its time, origin and verdict are still shown.
 * `grave` is tested before `bom`, and a verdict that is neither gets the attention tone.
 */
function FotoDaPassagem({ foto, aoApagar, ocupado }: PropsDaFoto) {
  const { texto, grave, bom } = textoDoVeredito(foto.conferencia)
  return (
    <div className="flex min-w-0 flex-col gap-1">
      {foto.foto ? (
        <img
          src={foto.foto}
          alt={`${foto.prestadorNome}, ${foto.tipo === 'saida' ? 'saída' : 'entrada'}`}
          loading="lazy"
          className="aspect-3/4 w-full rounded-md bg-slate-100 object-cover"
        />
      ) : (
        <p className="flex aspect-3/4 items-center justify-center rounded-md bg-slate-100 p-2 text-center text-slate-600">
          Sem foto: a câmera não abriu
        </p>
      )}
      <p className="flex items-center justify-between gap-2 text-xs text-slate-600 tabular-nums">
        {foto.tipo === 'saida' ? 'saiu' : 'entrou'} às {horaDoInstante(foto.em)}
        {foto.origem === 'cpf' && ', pelo CPF'}
        {aoApagar && (
          <BotaoIcone
            title="Apagar a foto"
            aria-label={`Apagar a foto de ${foto.prestadorNome}`}
            disabled={ocupado}
            onClick={aoApagar}
          >
            <Trash2 aria-hidden size={14} />
          </BotaoIcone>
        )}
      </p>
      <Selo tom={grave ? 'grave' : bom ? 'ok' : 'atencao'} quebra>
        {texto}
      </Selo>
    </div>
  )
}

/**
 * A missing author is dropped along with its separator.
 */
const assinaturaDe = ({ em, autorNome }: OcorrenciaDoEvento) => [dataHoraBr(em), autorNome].filter(Boolean).join(' · ')

function OcorrenciasDoEvento({ eventoId }: { eventoId: string }) {
  // Holds a single occurrence id, so opening a second photo closes the first, and pressing the
  // button of the open one closes it.
  const [comFoto, setComFoto] = useState('')
  // The event id is part of the reading's key, so another event means another reading and not the
  // previous one's result.
  const { atual } = useLeitura(`ocorrencias ${eventoId}`, () =>
    lerUmaVez('eventos_ocorrencias', onde('eventoId', '==', eventoId)),
  )
  // The order matters: no `atual` means the answer hasn't come, then comes the failure, and only
  // after both can an empty list mean that nothing was recorded.
  if (!atual) return <p className="text-sm text-slate-600">Buscando…</p>
  if (atual.erro) return <Aviso>{atual.erro.message || 'Não consegui ler as ocorrências.'}</Aviso>
  const grupos = agruparOcorrencias(atual.valor ?? [])
  if (!grupos.length)
    return (
      <Vazio
        titulo="Nenhuma ocorrência"
        dica={
          <>
            O supervisor registra pelo aplicativo, na aba <b>Ocorrências</b> do evento — com texto e foto, carimbados
            com hora e autor.
          </>
        }
      />
    )
  // Only the groups are reversed, which puts the last one on top; corrections inside a group keep
  // the order they were given. A correction whose original is absent heads its own item and is
  // labelled as such.
  return (
    <ul className="flex flex-col gap-3 text-sm">
      {grupos.toReversed().map(({ ocorrencia, retificacoes, orfa }) => (
        <li key={ocorrencia.id} className="rounded-lg border border-slate-200 p-3">
          {orfa && <Selo tom="atencao">retificação sem o registro original</Selo>}
          <p className="text-xs text-slate-600">{assinaturaDe(ocorrencia)}</p>
          <p className="whitespace-pre-line text-slate-900">{ocorrencia.texto}</p>
          {ocorrencia.foto && (
            <Botao variante="fantasma" onClick={() => setComFoto(comFoto === ocorrencia.id ? '' : ocorrencia.id)}>
              {comFoto === ocorrencia.id ? 'esconder a foto' : 'ver a foto'}
            </Botao>
          )}
          {ocorrencia.foto && comFoto === ocorrencia.id && (
            <img src={ocorrencia.foto} alt="Foto da ocorrência" className="mt-2 max-h-96 rounded-md" />
          )}
          {retificacoes.map(retificacao => (
            <div key={retificacao.id} className="mt-2 rounded-md border border-amber-200 bg-amber-50 p-2">
              <p className="text-xs text-slate-600">
                <b>Retificação</b> {assinaturaDe(retificacao)}
              </p>
              <p className="whitespace-pre-line">{retificacao.texto}</p>
            </div>
          ))}
        </li>
      ))}
    </ul>
  )
}

/**
 * Callers give one of the two. If both came, the event would win and the person would not narrow
 * the query.
 */
interface Escopo {
  eventoId?: string
  prestadorId?: string
}

/** Lidas de uma vez, e não ao vivo: numa porta cheia elas mudam a cada segundo. */
function useTentativasDePorta({ eventoId = '', prestadorId = '' }: Escopo) {
  // This counter is part of the reading's key, so raising it is what makes the reading run again:
  // for event e1 the key ends in 0 at first and in 1 after one press of the button.
  const [vez, setVez] = useState(0)
  const { atual } = useLeitura(`tentativas ${eventoId} ${prestadorId} ${vez}`, () =>
    lerUmaVez<TentativaDePorta>(
      'eventos_tentativas',
      eventoId ? onde('eventoId', '==', eventoId) : onde('prestadorId', '==', prestadorId),
    ),
  )
  // A denied permission gets a phrase of its own, because trying again, as the other phrase
  // suggests with its "agora", doesn't grant access.
  const semPermissao = classeDoErro(atual?.erro) === 'permission-denied'
  const erro =
    atual?.erro &&
    (semPermissao
      ? 'Sem permissão para ver as tentativas (ou a regra ainda não foi publicada).'
      : 'Não consegui carregar as tentativas agora.')
  // `docs` is null only until the first answer. A failed reading has no value and becomes an empty
  // list, so an empty list proves there were no attempts only when `erro` is unset.
  return { docs: atual ? (atual.valor ?? []) : null, erro, recarregar: () => setVez(vez + 1) }
}

const Atualizar = ({ aoClicar }: { aoClicar: () => void }) => (
  <Botao variante="escritorio" icone={<RefreshCw aria-hidden size={14} />} onClick={aoClicar}>
    Atualizar
  </Botao>
)

/**
 * Turns a line that may stand for several attempts into one phrase. The day is taken from the
 * first attempt, so a range from 23:50 to 00:10 shows only the day on which it began.
 */
function quandoFoi({ prestadorId, primeiraEmMs, emMs, vezes }: LinhaDaTentativa): string {
  const hora = (ms: number) => horaDoInstante(ms)
  const dia = diaEMes(paraISO(primeiraEmMs))
  // An identified person gets exact times: three attempts from 22:10 to 22:25 read "22:10–22:25 ·
  // 3 vezes", and the range shrinks to one time when both ends print alike. Without a person, the
  // line is shown as a one-hour window from its start, 3,600,000 ms long: 22:00 reads "entre 22:00
  // e 23:00".
  const quando = prestadorId
    ? `${dia} ${hora(primeiraEmMs)}${vezes > 1 && hora(emMs) !== hora(primeiraEmMs) ? `–${hora(emMs)}` : ''}`
    : `${dia} entre ${hora(primeiraEmMs)} e ${hora(primeiraEmMs + 3_600_000)}`
  return vezes > 1 ? `${quando} · ${vezes} vezes` : quando
}

/**
 * A dash as the action means there is none to tell, so just the means is printed. `comNome` is
 * turned off where the name is already known from the context or where there is nobody to name.
 */
function LinhaDeTentativa({ l, comNome = true }: { l: LinhaDaTentativa; comNome?: boolean }) {
  return (
    <li className="py-2 text-sm">
      <p className="flex flex-wrap justify-between gap-x-3">
        <span className="text-slate-900">
          {comNome && <b>{l.quem} · </b>}
          {l.acao === '—' ? `pelo ${l.via}` : `${l.acao} pelo ${l.via}`}
        </span>
        <span className="text-slate-600 tabular-nums">{quandoFoi(l)}</span>
      </p>
      <p className="text-slate-700">Negado: {l.motivo}</p>
      {l.detalhe && <p className="text-xs text-slate-600">{l.detalhe}</p>}
    </li>
  )
}

function TentativasDoEvento({ eventoId }: { eventoId: string }) {
  const { docs, erro, recarregar } = useTentativasDePorta({ eventoId })
  const linhas = linhasDasTentativas(docs ?? [])
  // The heading above this group counts lines, not attempts: one line with `vezes` at 4 adds 1.
  const comNome = linhas.filter(({ prestadorId }) => prestadorId)
  const semNome = linhas.filter(({ prestadorId }) => !prestadorId)
  // The "none registered" phrase needs an answer, no error and no lines together; otherwise it
  // would also appear while loading or beside the failure notice.
  return (
    <>
      <div className="flex flex-wrap items-start gap-3 text-sm text-slate-700">
        <p className="min-w-0 flex-1 basis-72">
          Cada vez que o tablet da porta disse <b>não</b> a alguém: quem era, quando e o motivo. O rosto não reconhecido
          aparece só como contagem (sem identificação), e CPF digitado que não existe aparece mascarado. Registro a
          partir de 11/10/2026.
        </p>
        <Atualizar aoClicar={recarregar} />
      </div>
      {erro && <Aviso className="mt-3">{erro}</Aviso>}
      {!docs && <p className="mt-3 text-sm text-slate-600">Carregando…</p>}
      {docs && !erro && !linhas.length && (
        <p className="mt-3 text-sm text-slate-600">Nenhuma tentativa negada registrada neste evento.</p>
      )}
      {comNome.length > 0 && (
        <BlocoDaJanela titulo={`Pessoas identificadas — ${comNome.length}`}>
          <ul className="divide-y divide-slate-100">
            {comNome.map(l => (
              <LinhaDeTentativa key={l.id} l={l} />
            ))}
          </ul>
        </BlocoDaJanela>
      )}
      {semNome.length > 0 && (
        <BlocoDaJanela titulo="Sem identificação">
          <ul className="divide-y divide-slate-100">
            {semNome.map(l => (
              <LinhaDeTentativa key={l.id} l={l} comNome={false} />
            ))}
          </ul>
        </BlocoDaJanela>
      )}
    </>
  )
}

function comoTrabalhou({
  entradaEm,
  saidaEm,
  saidaJustificada,
  checkinPorCpf,
  lancadaPelaCoordenacao,
}: PresencaDeEvento) {
  // A recorded check-out wins over a justification. With check-in at 19:00, no check-out,
  // `saidaJustificada` and `checkinPorCpf`, the result is "Trabalhou: check-in 19:00 · saída
  // justificada · pelo CPF".
  const saida = saidaEm
    ? `check-out ${horaDoInstante(saidaEm)}`
    : saidaJustificada
      ? 'saída justificada'
      : 'sem check-out'
  return [
    `Trabalhou: check-in ${horaDoInstante(entradaEm) || '—'}`,
    saida,
    checkinPorCpf && 'pelo CPF',
    lancadaPelaCoordenacao && 'lançado pela coordenação',
  ]
    .filter(Boolean)
    .join(' · ')
}

interface PropsDaPessoa {
  prestadorId: string
  /**
   * May be empty just because it hasn't arrived; `lidas` tells that apart from a person with no
   * presences.
   */
  presencas: readonly PresencaDeEvento[]
  /** As presenças já chegaram. */
  lidas: boolean
}

/**
 * Joins presences and refused attempts into one item per event, so a night on which the person was
 * refused and later got in shows both together.
 */
export function HistoricoDePortaDaPessoa({ prestadorId, presencas, lidas }: PropsDaPessoa) {
  const { docs, erro, recarregar } = useTentativasDePorta({ prestadorId })
  const { data: casas } = useCollection('eventos_locais')
  // Onde só foi recusada, a pessoa não tem presença que diga a casa.
  const ondeTentou = new Map(docs?.map(({ eventoId, localId }) => [eventoId, localId]))
  // The lookup goes from event to the place in the attempt, then to that place's name. Until the
  // places arrive it finds none, and the heading shows the date alone.
  const noites = historicoDePortaPorEvento(
    presencas,
    docs ?? [],
    eventoId => casas.find(({ id }) => id === ondeTentou.get(eventoId))?.nome ?? '',
  )
  // Presences are listed even while the attempts are still loading. The phrase saying the person
  // never worked nor tried waits for both readings, since either one alone could still bring an
  // event.
  return (
    <BlocoDaJanela titulo="Histórico de check-in na porta">
      <Atualizar aoClicar={recarregar} />
      {erro && <Aviso className="mt-2">{erro}</Aviso>}
      {!docs && <p className="mt-2 text-slate-600">Carregando…</p>}
      {docs && !erro && !docs.length && (
        <p className="mt-2 text-slate-600">
          Nenhuma tentativa negada na porta registrada para esta pessoa (registro a partir de 11/10/2026).
        </p>
      )}
      {lidas && docs && !erro && !noites.length && (
        <p className="mt-2 text-slate-600">Ainda não trabalhou nem tentou entrar em nenhum evento.</p>
      )}
      <ul className="mt-2 max-h-80 divide-y divide-slate-100 overflow-y-auto">
        {noites.map(({ eventoId, data, localNome, presenca, negadas }) => (
          <li key={eventoId} className="py-2">
            <p className="font-medium text-slate-900">{[diaBr(data), localNome].filter(Boolean).join(' · ')}</p>
            <p className="text-slate-600 tabular-nums">
              {presenca ? comoTrabalhou(presenca) : 'Sem check-in neste evento.'}
            </p>
            <ul>
              {negadas.map(l => (
                <LinhaDeTentativa key={l.id} l={l} comNome={false} />
              ))}
            </ul>
          </li>
        ))}
      </ul>
    </BlocoDaJanela>
  )
}
