import { onde } from '@nuvem/cliente/banco'
import { MessageSquareText } from 'lucide-react'
import { COLECAO_RESPOSTAS_ANTERIORES } from '@/comunicacao/publicados/publicado'
import type { RespostaAnterior, RespostaDoPublicado } from '@/comunicacao/publicados/respostas'
import type { Mes } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { juntarClasses } from '@/data/texto/basico'
import { ordenarLinhas } from '@/data/ui/listas/tabela'
import { contagemDoPortal, textoDaResposta, textoDaRespostaAnterior } from './textosDoPortal'

interface Props {
  competencia: Mes
  /** Nada para quem não está na lista da tela: a resposta dessa pessoa fica de fora. */
  nomeDe: (funcionarioId: string) => string | undefined
  podeLer: boolean
}

export function RespostasDoPortal({ competencia, nomeDe, podeLer }: Props) {
  const doMes = [onde('referencia', '==', competencia), onde('tipo', '==', 'espelho')]
  const daLista = ({ funcionarioId }: RespostaDoPublicado) => nomeDe(funcionarioId) !== undefined
  const publicados = useCollection(podeLer ? 'respostas_dos_publicados' : semColecao, ...doMes).data.filter(daLista)
  const anteriores = useCollection<RespostaAnterior>(
    podeLer ? COLECAO_RESPOSTAS_ANTERIORES : semColecao,
    ...doMes,
  ).data.filter(daLista)
  if (!publicados.length && !anteriores.length) return null
  const contrarias = publicados.filter(({ ciencia }) => ciencia?.resposta && ciencia.resposta !== 'concordo')
  const lista = (respostas: readonly RespostaAnterior[], texto: (resposta: RespostaAnterior) => string) => (
    <ul className="flex flex-col gap-1 break-words">
      {ordenarLinhas(respostas, ({ funcionarioId }) => nomeDe(funcionarioId)).map(resposta => (
        <li key={resposta.id}>
          <b className="font-semibold">{nomeDe(resposta.funcionarioId)}</b> — {texto(resposta)}
        </li>
      ))}
    </ul>
  )
  return (
    <details className="cartao p-0 text-sm">
      <summary className="cursor-pointer rounded-lg px-3 py-2.5 hover:bg-slate-50">
        <MessageSquareText
          aria-hidden
          size={16}
          className={juntarClasses('mx-1 inline', contrarias.length ? 'text-amber-600' : 'text-slate-500')}
        />{' '}
        <b className="font-medium">No Portal do Colaborador</b>{' '}
        <span className="text-slate-600">{contagemDoPortal(publicados, anteriores.length)}</span>
      </summary>
      <div className="flex flex-col gap-2 border-t border-slate-200 p-3">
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
