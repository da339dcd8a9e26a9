/*
 * Shows the route in progress as one card per house, with its state, tasks, notes and a button for
 * directions. useRotaNaRua supplies the passages and the actions; RotaEmCurso works out which
 * house is next and where the person is, and passes that down. Task photos go from a card's hidden
 * picker to `fazerTarefa`, while notes go through a single window shared by all the cards.
 */
import { Camera, MapPin, Navigation, NotebookPen } from 'lucide-react'
import { useRef, useState } from 'react'
import { BotaoDoPasso } from '@/campo/visitar/BotaoDoPasso'
import { NoutroAparelho } from '@/campo/visitar/NoutroAparelho'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { horaDoInstante } from '@/data/calendario/fuso'
import { abrirCaminho } from '@/data/mapa/abrirCaminho'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import type { ParadaDaRota, RotaDaNoite } from '../../tipos'
import type { ExecucaoDaRota, PassagemDaRota } from '../../tiposDaNoite'
import type { LugaresDaRota } from './andamento'
import { JanelaDaAnotacao } from './JanelaDaAnotacao'
import { useRotaNaRua } from './useRotaNaRua'

/**
 * Green needs a departure and every task done; amber means an arrival with something missing, even
 * after leaving. Someone still in the house with all tasks done gets neither colour.
 */
function corDaPassagem({ chegadaEm, saidaEm, tarefas }: PassagemDaRota, proxima: boolean): string {
  // `every` is true for an empty list, so a house without tasks turns green as soon as there is a
  // departure.
  const tudoFeito = tarefas.every(({ feitaEm }) => feitaEm)
  if (saidaEm && tudoFeito) return 'border-emerald-300 bg-emerald-50'
  if (chegadaEm && !tudoFeito) return 'border-amber-300 bg-amber-50'
  return proxima ? 'border-marca-600' : ''
}

function situacaoDaPassagem({ chegadaEm, saidaEm }: PassagemDaRota, proxima: boolean): string {
  if (!chegadaEm) return proxima ? 'próxima parada' : 'ainda não'
  return `chegou ${horaDoInstante(chegadaEm)}${saidaEm ? ` · saiu ${horaDoInstante(saidaEm)}` : ''}`
}

interface PropsDaParada {
  passagem: PassagemDaRota
  parada: ParadaDaRota | undefined
  /**
   * Undefined when the house has no known position; the card then hides the directions button and,
   * before arrival, warns that arrival will not be marked.
   */
  lugar: { lat: number; lng: number } | undefined
  proxima: boolean
  /** Chegou, e nada diz que saiu. */
  presente: boolean
  /** A posição da tarefa que se envia; -1 para nenhuma. */
  enviando: number
  aoFotografar: (tarefa: number, foto: File) => void
  aoAnotar: () => void
}

/**
 * Tasks and notes appear only after arrival. A task can be photographed while the person is
 * present, it is not yet done and no other task of this house is being sent.
 */
function CartaoDaParada({ passagem, parada, lugar, proxima, presente, enviando, ...gestos }: PropsDaParada) {
  const seletor = useRef<HTMLInputElement>(null)
  // Remembers which task the single file picker was opened for. A ref keeps the index across
  // renders while the camera is open, and changing it needs no redraw.
  const fotografada = useRef(0)
  const { chegadaEm, tarefas, achados } = passagem
  const nome = parada?.localNome || 'Casa'
  return (
    <article
      aria-label={nome}
      className={juntarClasses('cartao flex flex-col gap-3', corDaPassagem(passagem, proxima))}
    >
      <div className="flex items-center gap-3">
        <MapPin aria-hidden size={22} className={chegadaEm ? 'text-emerald-700' : 'text-slate-400'} />
        <div className="min-w-0 flex-1">
          <h3 className="font-semibold text-slate-900">{nome}</h3>
          <p className="text-sm text-slate-600">
            {situacaoDaPassagem(passagem, proxima)}
            {parada?.horaPrevista && ` · previsto ${parada.horaPrevista}`}
          </p>
        </div>
        {lugar && (
          <Botao
            variante="secundario"
            aria-label={`Ir a ${nome}`}
            icone={<Navigation aria-hidden size={16} />}
            onClick={() => abrirCaminho(lugar)}
          >
            Ir
          </Botao>
        )}
      </div>
      {!lugar && !chegadaEm && (
        <p className="text-sm text-amber-800">Esta casa não está no mapa: a chegada não se marca. Avise a central.</p>
      )}
      {/* Sempre aqui: com a câmera aberta, uma posição pode dizer que ele já não está na casa, e a foto perdia-se. */}
      <SeletorDeArquivo
        ref={seletor}
        accept="image/*"
        capture="environment"
        aria-label={`Foto da tarefa em ${nome}`}
        aoEscolher={([foto]) => gestos.aoFotografar(fotografada.current, foto)}
      />
      {chegadaEm && (
        <>
          {tarefas.map(({ nome: tarefa, feitaEm }, i) => (
            <BotaoDoPasso
              key={tarefa}
              icone={<Camera aria-hidden size={22} />}
              feito={!!feitaEm}
              ocupado={enviando === i}
              disabled={!!feitaEm || !presente || enviando >= 0}
              apoio={
                feitaEm
                  ? `feito ${horaDoInstante(feitaEm)}`
                  : presente
                    ? 'toque para fotografar'
                    : 'a câmera abre quando você chegar'
              }
              onClick={() => {
                // Set before the picker opens, because `aoEscolher` reads it to know which task
                // the photo belongs to.
                fotografada.current = i
                seletor.current?.click()
              }}
            >
              {tarefa}
            </BotaoDoPasso>
          ))}
          {achados.map(({ texto, em }) => (
            <p key={em} className="text-sm break-words whitespace-pre-line text-slate-800">
              {horaDoInstante(em)} {texto}
            </p>
          ))}
          <Botao
            variante="secundario"
            className="min-h-12"
            icone={<NotebookPen aria-hidden size={18} />}
            disabled={!presente}
            onClick={gestos.aoAnotar}
          >
            Anotar alguma coisa desta casa
          </Botao>
        </>
      )}
    </article>
  )
}

interface Props {
  rota: RotaDaNoite
  execucao: ExecucaoDaRota
  lugares: LugaresDaRota
}

export function RotaEmCurso({ rota, execucao, lugares }: Props) {
  // The hook owns the progress of the route; this component keeps only the state of the note
  // window.
  const naRua = useRotaNaRua({ execucao, rota, lugares })
  const { passagens, semGps, enviando, continuaEm, fazerTarefa, anotar, noutroAparelho, seguirComEste } = naRua
  // The `localId` of the house being annotated. The window depends on this value alone, so it
  // stays open with its text even if the person stops counting as present.
  const [anotando, setAnotando] = useState('')
  // First house in route order without an arrival. If the third is visited before the second, the
  // second is still next; when all have been reached, this is undefined.
  const proxima = passagens.find(({ chegadaEm }) => !chegadaEm)
  const paradaDe = (localId: string) => rota.paradas.find(parada => parada.localId === localId)
  return (
    <section aria-label={rota.nome || 'Rota da noite'} className="flex flex-col gap-3">
      <div>
        <h2 className="text-lg font-semibold text-slate-900">{rota.nome || 'Rota da noite'}</h2>
        <p className="text-sm text-slate-600">
          {passagens.filter(({ chegadaEm }) => chegadaEm).length} de {passagens.length} casas
          {!noutroAparelho && ' · deixe esta tela aberta: é ela que marca as chegadas'}
        </p>
      </div>
      {noutroAparelho && <NoutroAparelho aoSeguir={seguirComEste} />}
      {semGps && <Aviso papel="status">{semGps}</Aviso>}
      {passagens.map(passagem => {
        // Being present takes three things: an arrival, no departure, and `continuaEm` agreeing
        // for this house.
        const { localId, chegadaEm, saidaEm } = passagem
        // `enviando` joins the house id and the task position with a colon. 'abc:2' gives 2 to the
        // card of house 'abc' and -1 to the others, so only that card shows a task as busy. This
        // relies on house ids having no colon.
        const [casa, tarefa] = enviando.split(':')
        return (
          <CartaoDaParada
            key={localId}
            passagem={passagem}
            parada={paradaDe(localId)}
            lugar={lugares.get(localId)}
            proxima={passagem === proxima}
            presente={!!chegadaEm && !saidaEm && continuaEm(localId)}
            enviando={casa === localId ? Number(tarefa) : -1}
            aoFotografar={(i, foto) => void fazerTarefa(localId, i, foto)}
            aoAnotar={() => setAnotando(localId)}
          />
        )
      })}
      {anotando && (
        <JanelaDaAnotacao
          casa={paradaDe(anotando)?.localNome || 'Casa'}
          aoAnotar={(texto, foto) => anotar(anotando, texto, foto)}
          aoFechar={() => setAnotando('')}
        />
      )}
    </section>
  )
}
