/*
 * Lists tonight's routes for the signed-in supervisor and lets them start or resume one. Routes
 * and executions are read separately and paired by rotasDaNoite; one unfinished execution is
 * opened in RotaEmCurso and the rest become cards. Starting a route creates an execution whose id
 * is made on the device, and selecting that id is what opens it.
 */
import { onde } from '@nuvem/cliente/banco'
import { CircleCheck, Play, Route } from 'lucide-react'
import { useState } from 'react'
import { comEsteAparelho } from '@/campo/visitar/gravarRota'
import { agoraEmISO, agoraEmMs } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { idNoAparelho } from '@/data/gravacao/idNoAparelho'
import { gravarEmLote } from '@/data/gravacao/lote'
import { useCollection } from '@/data/leituras/ganchos'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { dispensarPendencia } from '@/data/offline/pendencias'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { pluralizar } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Ator } from '@/sessao/permissoes/ator'
import { useOntem } from '@/shell/aparelho/useOntem'
import type { RotaDaNoite } from '../../tipos'
import type { ExecucaoDaRota } from '../../tiposDaNoite'
import { lugaresDaRota, passagensNovas } from './andamento'
import { RotaEmCurso } from './RotaEmCurso'
import { nomeNaRota } from './regrasDeGravacao'
import { noiteDeAgora, type RotaDeHoje, rotasDaNoite } from './rotasDaNoite'

/**
 * How long the start waits on the write before gravarComPendencia answers: 2.5 seconds.
 */
const ESPERA_DA_GRAVACAO_MS = 2_500

/** Responde o id da execução, ou nulo se o servidor a recusou. Sem sinal, a rota começa no aparelho. */
async function comecarRota(rota: RotaDaNoite, ator: Ator): Promise<string | null> {
  // Since the id is made here, it can be returned without waiting for the server to assign one.
  const id = idNoAparelho('rot')
  // The route's name and the supervisor's name are copied into the execution, so its record does
  // not depend on later edits to the route for them.
  const data: Omit<ExecucaoDaRota, 'id'> = {
    rotaId: rota.id,
    rotaNome: rota.nome,
    supervisorUid: ator.uid,
    supervisorNome: nomeNaRota(ator),
    data: noiteDeAgora(agoraEmMs()),
    iniciadaEm: agoraEmISO(),
    finalizadaEm: null,
    passagens: passagensNovas(rota),
    trilha: [],
    ...comEsteAparelho(),
  }
  const gravacao = gravarEmLote([{ name: 'eventos_rotas_execucoes', id, data, criar: true, semLog: true }])
  const rotulo = `Início da rota ${rota.nome ?? 'da noite'}`
  const { rejeitado, pendenciaId } = await gravarComPendencia(gravacao, ESPERA_DA_GRAVACAO_MS, rotulo)
  // The refusal is reported to the user by `iniciar`, so the pending entry for this write is
  // dismissed.
  if (rejeitado && pendenciaId) dispensarPendencia(pendenciaId)
  return rejeitado ? null : id
}

/**
 * Absent values, and a minimum stay of 0, are filtered out before joining: two houses, no start
 * time and 15 minutes give "2 casas · 15 min em cada".
 */
const detalhesDaRota = ({ paradas, horaInicio, permanenciaMinMin }: RotaDaNoite): string =>
  [
    pluralizar(paradas.length, 'casa', 'casas'),
    horaInicio && `começa ${horaInicio}`,
    permanenciaMinMin && `${permanenciaMinMin} min em cada`,
  ]
    .filter(Boolean)
    .join(' · ')

interface PropsDoCartao extends RotaDeHoje {
  comecando: boolean
  aoIniciar: () => void
  aoContinuar: () => void
}

/**
 * The same button starts or resumes, depending on whether an execution exists. Once the execution
 * has an end time the button gives way to the completed message, so the route cannot be started
 * again from this card.
 */
function CartaoDaRota({ rota, execucao, comecando, aoIniciar, aoContinuar }: PropsDoCartao) {
  const nome = rota.nome || 'Rota da noite'
  return (
    <article aria-label={nome} className="cartao flex flex-col gap-3">
      <div>
        <h3 className="font-semibold text-slate-900">{nome}</h3>
        <p className="text-sm text-slate-600">{detalhesDaRota(rota)}</p>
      </div>
      <ol className="text-slate-800">
        {rota.paradas.map(({ localId, localNome, horaPrevista }, i) => (
          <li key={localId}>
            {i + 1}. {localNome}
            {horaPrevista && ` · ${horaPrevista}`}
          </li>
        ))}
      </ol>
      {execucao?.finalizadaEm ? (
        <p className="font-medium text-emerald-700">✓ Concluída hoje</p>
      ) : (
        <Botao
          className="min-h-12"
          icone={<Play aria-hidden size={18} />}
          disabled={comecando}
          onClick={execucao ? aoContinuar : aoIniciar}
        >
          {comecando ? 'Iniciando…' : execucao ? 'Continuar a rota' : 'Iniciar a rota'}
        </Botao>
      )}
    </article>
  )
}

/** As rotas que quem entrou faz nesta noite; a que está em andamento vem primeiro, com as casas dela. */
export function RotaDaNoiteNoApp() {
  const notify = useToast()
  const { ator, uid } = useAuth()
  const agora = useAgora(60_000)
  const doSupervisor = onde('supervisorUid', '==', uid ?? '')
  const rotas = useCollection('eventos_rotas', doSupervisor)
  // Reaches back to yesterday so that a route begun before midnight is still found after the date
  // changes.
  const execucoes = useCollection('eventos_rotas_execucoes', doSupervisor, onde('data', '>=', useOntem()))
  const { data: casas } = useCollection('eventos_locais')
  // Holds an execution id, while `comecando` below holds a route id; the two are not
  // interchangeable.
  const [escolhida, escolher] = useState('')
  const [comecando, setComecando] = useState('')

  const deHoje = rotasDaNoite(rotas.data, execucoes.data, agora)
  const emCurso = deHoje.filter(({ execucao }) => execucao && !execucao.finalizadaEm)
  // The chosen execution wins while it is unfinished; otherwise the one started last is opened.
  // The ISO times sort as text, so 22:10 comes before 21:30 of the same date in this descending
  // order. With nothing in progress, `aberta` is undefined.
  const aberta =
    emCurso.find(({ execucao }) => execucao!.id === escolhida) ??
    emCurso.toSorted((a, b) => b.execucao!.iniciadaEm.localeCompare(a.execucao!.iniciadaEm))[0]
  const erro = rotas.erro ?? execucoes.erro
  // Antes de saber o que já começou, "Iniciar" faria a mesma rota outra vez. Sem sinal, vale o que o aparelho tem.
  const lendo = rotas.carregando || execucoes.carregando
  // With a server, either read still loading keeps the placeholder on screen. Without one, it
  // stays only while there is no route to show.
  const abrindo = useTemServidor() ? lendo : lendo && !deHoje.length

  async function iniciar(rota: RotaDaNoite) {
    setComecando(rota.id)
    try {
      const id = await comecarRota(rota, ator!)
      // A null id means the server refused; other failures arrive as exceptions and are reported
      // in the catch.
      if (id) {
        escolher(id)
        notify('Rota iniciada. O sistema marca sozinho quando você chegar em cada casa.')
      } else notify('O servidor recusou iniciar a rota.', 'error')
    } catch (falha) {
      notify(mensagemDeErro(falha, 'iniciar a rota'), 'error')
    } finally {
      // Runs after success, refusal or exception, so the card's button does not stay disabled.
      setComecando('')
    }
  }

  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as suas rotas')} />
  if (abrindo) return <Esqueleto linhas={3} altura="h-24" />
  // Must come after the error and loading checks, or an unread list would pass for an empty night.
  // It also protects the closing message below, since `every` is true for an empty list.
  if (!deHoje.length)
    return (
      <Vazio icone={<Route />} titulo="Nenhuma rota para esta noite." dica="A central as monta em “Rotas da noite”." />
    )
  // `aberta` is one of the objects in `deHoje`, so comparing by identity removes just that route
  // from the cards. Keying RotaEmCurso by execution id gives it fresh state when another route is
  // opened.
  return (
    <div className="flex w-full max-w-2xl flex-col gap-4">
      {aberta?.execucao && (
        <RotaEmCurso
          key={aberta.execucao.id}
          rota={aberta.rota}
          execucao={aberta.execucao}
          lugares={lugaresDaRota(aberta.rota, casas)}
        />
      )}
      {deHoje
        .filter(daNoite => daNoite !== aberta)
        .map(daNoite => (
          <CartaoDaRota
            key={daNoite.rota.id}
            {...daNoite}
            comecando={comecando === daNoite.rota.id}
            aoIniciar={() => void iniciar(daNoite.rota)}
            aoContinuar={() => escolher(daNoite.execucao!.id)}
          />
        ))}
      {deHoje.every(({ execucao }) => execucao?.finalizadaEm) && (
        <p className="flex items-center gap-2 text-slate-700">
          <CircleCheck aria-hidden size={18} className="text-emerald-700" /> Tudo feito por esta noite.
        </p>
      )}
    </div>
  )
}
