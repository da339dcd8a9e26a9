/*
 * Looks up public transport routes from the person's home to a chosen post and offers them as a
 * list to pick from. The inputs are checked first, then the request goes out with an arrival time,
 * and the routes that return are ordered using the fare table and the person's integrations. One
 * state value holds the outcome, either a failure or the routes with the destination they were
 * traced for. Picking a route hands it to the parent through one of two callbacks and clears the
 * list; nothing is saved here.
 */
import { Route } from 'lucide-react'
import { useState } from 'react'
import type { FichaAberta } from '@/cadastro/ficha/tipos'
import { postosAtivos } from '@/cadastro/organizacao/situacaoDoPosto'
import { hoje } from '@/data/calendario/fuso'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import type { TarifaVt } from '../../tipos'
import type { IntegracoesDaPessoa } from '../integracoes'
import {
  descricaoDaRota,
  instanteDeChegada,
  ordenarRotas,
  RotaIndisponivelError,
  type RotaNaOrdem,
  tracarRotaTransporte,
} from '../rotaTransporte'
import { ENDERECO_MINIMO, enderecoDaPessoa, type PostoDeDestino, temCerca } from './rotaDoVale'

interface PropsDaRota {
  ficha: FichaAberta
  tabela: readonly TarifaVt[]
  integracoes: IntegracoesDaPessoa
  /**
   * Makes the route the person's usual one, in contrast to aoGuardar.
   */
  aoAplicar: (rota: RotaNaOrdem, destino: PostoDeDestino) => void
  /** Só para os dias em que a pessoa cobre o posto de destino. */
  aoGuardar: (rota: RotaNaOrdem, destino: PostoDeDestino) => void
}

/** Guarda de onde e para onde são as rotas: a escolha na tela pode mudar depois. */
type Resposta = { rotas: RotaNaOrdem[]; ensaio: boolean; destino: PostoDeDestino } | { falha: string } | null

/** Procura o transporte público de casa ao posto e deixa escolher uma das rotas. */
export function TracarRota({ ficha, tabela, integracoes, aoAplicar, aoGuardar }: PropsDaRota) {
  const { postos, lotacao } = ficha
  // Starts at the person's own post but can be moved to another one, which is how a route for
  // cover days is traced.
  const [destinoId, setDestinoId] = useState(lotacao.postoId)
  // Free text starting at the entry time of the assignment, or 08:00 when there is none; it is
  // validated only when the route is traced.
  const [chegada, setChegada] = useState(lotacao.horaEntrada || '08:00')
  const [ocupado, setOcupado] = useState(false)
  const [resposta, setResposta] = useState<Resposta>(null)
  // Taken from the form, so an address being edited is the one used for the search.
  const endereco = enderecoDaPessoa(ficha.form)
  const posto = postos.find(({ id }) => id === destinoId)

  // The checks run in the order address, destination, time, and the first to fail replaces the
  // previous answer with its message without sending a request.
  async function tracar() {
    if (endereco.length < ENDERECO_MINIMO)
      return setResposta({ falha: 'Preencha o endereço na aba Endereço primeiro.' })
    // Coordinates and a fence are both required. Testing geo here also lets the request below read
    // its latitude and longitude without further checks.
    if (!posto?.geo || !temCerca(posto))
      return setResposta({
        falha: 'Escolha um posto com cerca GPS como destino (ou cadastre a cerca do posto).',
      })
    // Compared with null on purpose: a time worth zero minutes is valid and would be rejected by a
    // plain truthiness test.
    if (minutosDoHorario(chegada) === null) return setResposta({ falha: 'Escreva a hora de chegada como 07:00.' })
    setOcupado(true)
    // Removes the earlier routes during the search, so that none of them can be picked while a new
    // answer is on its way.
    setResposta(null)
    try {
      // A response that does not mention ensaio counts as real, and the demonstration notice stays
      // hidden.
      const { rotas, ensaio = false } = await tracarRotaTransporte({
        origem: endereco,
        destinoLat: posto.geo.lat,
        destinoLng: posto.geo.lng,
        chegadaISO: instanteDeChegada(hoje(), chegada),
      })
      // Built from the same values that went into the request. If the user selects another post
      // while waiting, the answer still names the post that was traced.
      const destino = { endereco, posto: posto.nome, postoId: posto.id }
      setResposta({ rotas: ordenarRotas(rotas, tabela, integracoes), ensaio, destino })
    } catch (erro) {
      // Only this error class carries a message meant for the screen; any other failure gets a
      // general phrase.
      const propria = erro instanceof RotaIndisponivelError
      setResposta({ falha: propria ? erro.message : 'Não consegui traçar a rota — tente de novo.' })
    } finally {
      // Runs after success and failure alike; otherwise a failed search would leave the button
      // disabled.
      setOcupado(false)
    }
  }

  // The destination comes from the answer and not from the select. Trace to post A, move the
  // select to B, then pick a route: it is recorded for A.
  function escolher(usar: PropsDaRota['aoAplicar'], opcao: RotaNaOrdem, destino: PostoDeDestino) {
    usar(opcao, destino)
    setResposta(null)
  }

  // An empty route list is an answer, not a failure, and gets its own notice pointing to manual
  // entry. The button for cover days needs the person to have a post of their own that differs
  // from the traced one; for the same post, only the normal use is offered.
  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap items-end gap-3">
        <CampoForm label="Destino" className="min-w-56 flex-1">
          <Selecao
            ordenar
            value={destinoId}
            aoEscolher={setDestinoId}
            vazio="Selecione…"
            opcoes={postosAtivos(postos, destinoId).map(outro => ({
              id: outro.id,
              nome: temCerca(outro) ? outro.nome : `${outro.nome} (sem cerca)`,
            }))}
          />
        </CampoForm>
        <CampoForm label="Chegar às" className="w-24">
          <CampoTexto className="tabular-nums" inputMode="numeric" value={chegada} aoMudar={setChegada} />
        </CampoForm>
        <Botao
          variante="secundario"
          disabled={ocupado}
          icone={<Route aria-hidden size={16} />}
          onClick={() => void tracar()}
        >
          {ocupado ? 'Traçando…' : 'Traçar rota'}
        </Botao>
      </div>
      {resposta && 'falha' in resposta && (
        <Aviso gravidade="impede" papel="alert">
          {resposta.falha}
        </Aviso>
      )}
      {resposta && 'rotas' in resposta && !resposta.rotas.length && (
        <Aviso>
          O Google não achou rota de transporte público para este trajeto — monte a composição manualmente abaixo.
        </Aviso>
      )}
      {resposta && 'rotas' in resposta && resposta.rotas.length > 0 && (
        <div className="rounded-lg border border-slate-200">
          {resposta.ensaio && (
            <p className="border-b border-slate-200 bg-slate-50 px-3 py-2 text-xs text-slate-600">
              Ensaio: rotas inventadas, porque este é o ambiente de demonstração.
            </p>
          )}
          <ul className="divide-y divide-slate-200">
            {resposta.rotas.map(opcao => (
              <li
                key={opcao.indice}
                className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2 px-3 py-2.5"
              >
                <div className="min-w-0 text-sm">
                  <p className="font-medium text-slate-900">{descricaoDaRota(opcao.rota)}</p>
                  <p className="text-slate-600 tabular-nums">
                    {formatarCentavos(opcao.custoDiaCentavos)} por dia · {opcao.rota.caminhadaMin} min a pé
                    {opcao.semTarifa > 0 && ` · ${pluralizar(opcao.semTarifa, 'trecho', 'trechos')} sem tarifa`}
                  </p>
                </div>
                <div className="flex flex-wrap gap-2">
                  {lotacao.postoId && resposta.destino.postoId !== lotacao.postoId && (
                    <Botao variante="escritorio" onClick={() => escolher(aoGuardar, opcao, resposta.destino)}>
                      Só quando cobrir este posto
                    </Botao>
                  )}
                  <Botao variante="escritorio" onClick={() => escolher(aoAplicar, opcao, resposta.destino)}>
                    Usar esta rota
                  </Botao>
                </div>
              </li>
            ))}
          </ul>
        </div>
      )}
    </div>
  )
}
