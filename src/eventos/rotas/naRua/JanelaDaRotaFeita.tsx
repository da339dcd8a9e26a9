/*
 * Shows a route execution house by house: arrival and departure times, tasks done or missed, and
 * notes, with their photos. The photos come from a separate collection, read once for the whole
 * execution and indexed by id, and each task or note then picks its own. The route supplies only
 * house names and the minimum stay, so the window still works after the route is deleted.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoAoLer } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import type { RotaDaNoite } from '../../tipos'
import type { ExecucaoDaRota } from '../../tiposDaNoite'
import { minutosDaParadaCurta } from './andamento'

interface Props {
  execucao: ExecucaoDaRota
  /** Ausente se a rota já foi apagada. */
  rota: RotaDaNoite | undefined
  aoFechar: () => void
}

/** O que o supervisor provou em cada casa, para a central. */
export function JanelaDaRotaFeita({ execucao, rota, aoFechar }: Props) {
  const { id, rotaNome, supervisorNome, data, passagens } = execucao
  // One query brings the photos of all the houses. What remains in `leitura` is used only to work
  // out the error message; the times and tasks are shown without waiting for the photos.
  const { data: fotos, ...leitura } = useCollection('eventos_rota_fotos', onde('execucaoId', '==', id))
  const porId = useMemo(() => mapaPorId(fotos), [fotos])
  const { erro } = estadoAoLer('as fotos', leitura)
  // Draws nothing when there is no photo id or when the photo is not in the map, as happens while
  // the query is still loading.
  const foto = (fotoId: string | null, alt: string) => {
    const guardada = fotoId && porId.get(fotoId)
    return guardada && <img src={guardada.dataUrl} alt={alt} className="max-h-48 self-start rounded-lg" />
  }
  return (
    <Janela
      open
      size="lg"
      title={rotaNome ?? 'Rota da noite'}
      subtitulo={`${supervisorNome} · ${diaBr(data)}`}
      aoFechar={aoFechar}
      footer={<BotaoCancelar>Fechar</BotaoCancelar>}
    >
      {erro && <ErroComTentar mensagem={erro} />}
      <ol className="flex flex-col gap-5">
        {passagens.map(passagem => {
          // Tasks appear only if there was an arrival, whereas notes appear regardless. An arrival
          // without a departure shows '…' as the end time.
          const { localId, chegadaEm, saidaEm, tarefas, achados } = passagem
          // The name comes from the route as it is now. If the route was deleted or this house was
          // taken out of it, the generic 'Casa' is shown.
          const casa = rota?.paradas.find(parada => parada.localId === localId)?.localNome ?? 'Casa'
          // Any result other than null marks the stay as too short and turns the times red.
          const curta = minutosDaParadaCurta(passagem, rota?.permanenciaMinMin) !== null
          return (
            <li key={localId} className="flex flex-col gap-2">
              <div>
                <h3 className="font-medium text-slate-900">{casa}</h3>
                <p className={curta ? 'text-sm text-red-700' : 'text-sm text-slate-600'}>
                  {chegadaEm
                    ? `das ${horaDoInstante(chegadaEm)} às ${saidaEm ? horaDoInstante(saidaEm) : '…'}`
                    : 'não passou'}
                </p>
              </div>
              {chegadaEm &&
                tarefas.map(({ nome, feitaEm, fotoId }) => (
                  <div key={nome} className="flex flex-col gap-1 text-sm">
                    <p className={feitaEm ? '' : 'text-amber-800'}>
                      {nome}: {feitaEm ? `feito às ${horaDoInstante(feitaEm)}` : 'não foi feito'}
                    </p>
                    {foto(fotoId, nome)}
                  </div>
                ))}
              {achados.map(({ texto, em, fotoId }) => (
                <div key={em} className="flex flex-col gap-1 text-sm">
                  <p className="break-words whitespace-pre-line">
                    {horaDoInstante(em)} {texto}
                  </p>
                  {foto(fotoId, texto)}
                </div>
              ))}
            </li>
          )
        })}
      </ol>
    </Janela>
  )
}
