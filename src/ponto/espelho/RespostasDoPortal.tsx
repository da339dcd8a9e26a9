/*
 * Renders a collapsible card that sums up, for one month, how people answered the timesheets
 * published to them. Two collections are read with the same month filter, the current answers and
 * the earlier ones, and both are cut down to the people on the screen before anything is counted.
 * The current ones yield two groups: replies that did not simply agree, and people whose records
 * changed after publication. The earlier ones only feed a separate list at the bottom. A read
 * error takes the place of the card, and with no answers of either kind nothing is drawn.
 */
import { onde } from '@nuvem/cliente/banco'
import { MessageSquareText } from 'lucide-react'
import { COLECAO_RESPOSTAS_ANTERIORES } from '@/comunicacao/publicados/publicado'
import type { RespostaAnterior, RespostaDoPublicado } from '@/comunicacao/publicados/respostas'
import { hoje } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { estadoDasLeituras, seTiverAcesso } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { ordenarLinhas } from '@/data/ui/listas/tabela'
import { Botao } from '@/data/ui/pagina/Botao'
import { mudaramDepoisDe } from './retratoDoMes'
import { contagemDoPortal, textoDaResposta, textoDaRespostaAnterior } from './textosDoPortal'
import type { EspelhosDoMes } from './useEspelhosDoMes'
import { useRetratosDosAntigos } from './useRetratosDosAntigos'

interface Props {
  espelhos: EspelhosDoMes
  /** A resposta de quem não está na lista da tela fica de fora. */
  pessoas: ReadonlyMap<string, { nome: string; retrato: string }>
  /**
   * When false, both reads are pointed at semColecao instead of the real collections.
   */
  podeLer: boolean
  /** Ausente para quem não publica. */
  aoPublicarDeNovo?: (funcionarioIds: string[]) => void
}

export function RespostasDoPortal({ espelhos, pessoas, podeLer, aoPublicarDeNovo }: Props) {
  const competencia = espelhos.mes
  const doMes = [onde('referencia', '==', competencia), onde('tipo', '==', 'espelho')]
  const nomeDe = (id: string) => pessoas.get(id)?.nome
  // Passing this filter also means nomeDe and the retrato lookup below find their entry in
  // pessoas.
  const daLista = ({ funcionarioId }: RespostaDoPublicado) => pessoas.has(funcionarioId)
  // The collection is swapped rather than the call skipped, because React hooks must run in the
  // same order on each render.
  const asDeAgora = useCollection(podeLer ? 'respostas_dos_publicados' : semColecao, ...doMes)
  const asDeAntes = useCollection<RespostaAnterior>(podeLer ? COLECAO_RESPOSTAS_ANTERIORES : semColecao, ...doMes)
  const publicados = asDeAgora.data.filter(daLista)
  const anteriores = asDeAntes.data.filter(daLista)
  // Has to stay above the early returns below, again because of hook order. The third argument is
  // true only on a screen that can publish.
  useRetratosDosAntigos(publicados, espelhos, !!aoPublicarDeNovo)
  const { erro } = estadoDasLeituras(seTiverAcesso(asDeAgora), seTiverAcesso(asDeAntes))
  if (erro) return <ErroComTentar mensagem={erro} />
  if (!publicados.length && !anteriores.length) return null
  // Drops those who have not answered as well as those who agreed: a null ciencia fails the first
  // test, 'concordo' fails the second, and 'ressalva' or 'discordo' stay.
  const contrarias = publicados.filter(({ ciencia }) => ciencia?.resposta && ciencia.resposta !== 'concordo')
  // Filters and maps in one pass: an empty list of changed days returns [], which flatMap removes.
  // The result keeps the days, so the notice can name them beside each person.
  const mudaram = publicados.flatMap(({ funcionarioId, retrato, publicadoEm }) => {
    const dias = mudaramDepoisDe({ competencia, retrato, em: publicadoEm }, pessoas.get(funcionarioId)?.retrato, hoje())
    return dias.length ? { funcionarioId, dias } : []
  })
  // Shared by both lists, which differ only in the function that words each answer. Rows are
  // ordered by the name shown, not by when the answer came.
  const lista = (respostas: readonly RespostaAnterior[], texto: (resposta: RespostaAnterior) => string) => (
    <ul className="flex flex-col gap-1 break-words">
      {ordenarLinhas(respostas, ({ funcionarioId }) => nomeDe(funcionarioId)).map(resposta => (
        <li key={resposta.id}>
          <b className="font-semibold">{nomeDe(resposta.funcionarioId)}</b> — {texto(resposta)}
        </li>
      ))}
    </ul>
  )
  // The card starts closed, so the summary line has to carry the alert: the icon turns amber if
  // there is at least one contrary reply or one changed timesheet, and is grey otherwise.
  return (
    <details className="cartao p-0 text-sm">
      <summary className="cursor-pointer rounded-lg px-3 py-2.5 hover:bg-slate-50">
        <MessageSquareText
          aria-hidden
          size={16}
          className={juntarClasses(
            'mx-1 inline',
            contrarias.length || mudaram.length ? 'text-amber-600' : 'text-slate-500',
          )}
        />{' '}
        <b className="font-medium">No Portal do Colaborador</b>{' '}
        <span className="text-slate-600">{contagemDoPortal(publicados, anteriores.length, mudaram.length)}</span>
      </summary>
      <div className="flex flex-col gap-2 border-t border-slate-200 p-3">
        {mudaram.length > 0 && (
          <Aviso
            acoes={
              aoPublicarDeNovo && (
                <Botao
                  variante="escritorio"
                  onClick={() => aoPublicarDeNovo(mudaram.map(({ funcionarioId }) => funcionarioId))}
                >
                  Publicar de novo
                </Botao>
              )
            }
          >
            O ponto mudou depois de publicado:{' '}
            {mudaram
              .map(({ funcionarioId, dias }) => `${nomeDe(funcionarioId)} (${dias.map(diaEMes).join(', ')})`)
              .join('; ')}
            .
          </Aviso>
        )}
        {contrarias.length ? (
          lista(contrarias, textoDaResposta)
        ) : (
          <p>Ninguém escreveu ressalva nem discordou nesta competência.</p>
        )}
        {anteriores.length > 0 && (
          <>
            <p className="pt-1 text-xs font-semibold text-slate-600">
              Respostas anteriores — o espelho foi republicado ou apagado depois delas (ficam guardadas; ninguém altera)
            </p>
            {lista(anteriores, textoDaRespostaAnterior)}
          </>
        )}
      </div>
    </details>
  )
}
