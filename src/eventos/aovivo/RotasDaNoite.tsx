/*
 * Lists the route runs of the night with their progress and the stops that were cut short, and
 * opens one in a window. Runs and route definitions are read separately and joined by `rotaId`:
 * the run says what happened, the route gives the house names and the agreed minimum stay. The
 * block vanishes when there are no runs, unless the reading failed.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { JanelaDaRotaFeita } from '../rotas/naRua/JanelaDaRotaFeita'
import { noiteDeAgora } from '../rotas/naRua/rotasDaNoite'
import { Bloco } from './blocos'
import { paradasCurtas } from './eventoAoVivo'

/** De manhã e à tarde a central ainda confere a noite que passou. */
const MEIO_DIA_MS = 12 * 3_600_000

export function RotasDaNoite({ agora }: { agora: number }) {
  const { data: rotas } = useCollection('eventos_rotas')
  // Going back twelve hours before asking for the night keeps last night's runs on screen through
  // the morning: at 10:00 the instant used is 22:00 of the day before. The filter has no upper
  // end, so runs of a later date also come in.
  const { data: execucoes, ...leitura } = useCollection(
    'eventos_rotas_execucoes',
    onde('data', '>=', noiteDeAgora(agora - MEIO_DIA_MS)),
  )
  const porId = useMemo(() => mapaPorId(rotas), [rotas])
  // Holds the id and not the run itself, so the open window follows the latest data read. The
  // empty string means closed.
  const [abertaId, abrir] = useState('')
  // If the run leaves the reading while open, this becomes undefined and the window closes.
  const aberta = execucoes.find(({ id }) => id === abertaId)
  // Sem a ler, uma parada deixada cedo passaria por nenhuma.
  const { erro } = estadoDasLeituras(leitura)
  // The error shows only when there is nothing to list. While still loading, `erro` is empty and
  // the block stays hidden.
  if (!execucoes.length)
    return erro ? (
      <Bloco titulo="Rotas da noite">
        <ErroComTentar mensagem={erro} />
      </Bloco>
    ) : null
  return (
    <Bloco titulo="Rotas da noite">
      <ul className="divide-y divide-slate-100 text-sm">
        {execucoes.map(execucao => {
          const { id, rotaId, rotaNome, supervisorNome, passagens, finalizadaEm } = execucao
          // May be undefined, when the routes have not arrived or this one is no longer among
          // them; the uses below allow for that.
          const rota = porId.get(rotaId)
          const nome = rotaNome ?? 'Rota da noite'
          // Names come from the route's current stops. A house not found there appears as 'Casa',
          // so the warning about the short stay is still shown.
          const nomeDe = (localId: string) =>
            rota?.paradas.find(parada => parada.localId === localId)?.localNome ?? 'Casa'
          // Counts the stops with an arrival recorded, whether or not the person has left: two
          // arrivals among five stops read '2 de 5 casas'. Once the run is finished, the badge
          // drops the count.
          const passou = passagens.filter(({ chegadaEm }) => chegadaEm).length
          return (
            <li key={id} className="py-2">
              <div className="flex flex-wrap items-center gap-2">
                <p className="mr-auto flex flex-wrap items-center gap-2">
                  <b className="font-medium">{nome}</b> {supervisorNome}
                  <Selo tom={finalizadaEm ? 'ok' : 'info'}>
                    {finalizadaEm ? 'concluída' : `${passou} de ${passagens.length} casas`}
                  </Selo>
                </p>
                <Botao variante="escritorio" aria-label={`Ver ${nome}`} onClick={() => abrir(id)}>
                  Ver
                </Botao>
              </div>
              {paradasCurtas(execucao, rota?.permanenciaMinMin).map(({ localId, minutos, minimo }) => (
                <p key={localId} className="text-red-700">
                  Ficou {minutos} min em {nomeDe(localId)} — o combinado é {minimo}.
                </p>
              ))}
            </li>
          )
        })}
      </ul>
      {aberta && <JanelaDaRotaFeita execucao={aberta} rota={porId.get(aberta.rotaId)} aoFechar={() => abrir('')} />}
    </Bloco>
  )
}
