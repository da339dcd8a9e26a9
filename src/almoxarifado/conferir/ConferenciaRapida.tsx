/*
 * Records a quick sighting of an item without opening a full audit. ConferenciaDoPosto delivers a
 * judged label, receber signals the outcome, and only a label that matches the post leads to a
 * write. A single message holds the latest result, so each reading replaces the one before.
 */
import { useState } from 'react'
import { comPontoFinal } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useAuth } from '@/sessao/contexto'
import { eventoDoAtivoComId } from '../bens/registrarEvento'
import { sinalizarLeitura } from '../dados/sinalDaLeitura'
import type { Ativo } from '../tipos'
import { ConferenciaDoPosto } from './ConferenciaDoPosto'
import type { EtiquetaNoPosto } from './conferenciaNoPosto'
import { recusaDaGravacao } from './recusaDaGravacao'

interface Recado {
  texto: string
  certo: boolean
}

/**
 * Meant for readings that did not match. The missing asset is tested first because the other two
 * sentences need its patrimonio; whatever is not baixado falls through to the registered place.
 */
function recadoDaEtiqueta({ situacao, ativo, onde }: EtiquetaNoPosto): string {
  if (!ativo) return 'Esta etiqueta não é de nenhum bem desta empresa.'
  if (situacao === 'baixado')
    return `${ativo.patrimonio} consta como BAIXADO e continua circulando. Avise a coordenação.`
  return `${ativo.patrimonio} está registrado em ${comPontoFinal(onde)} Comece a conferência do posto para trazê-lo para cá.`
}

/** Ler a etiqueta de um bem que está no seu posto é dizer que alguém o viu hoje. */
export function ConferenciaRapida({ ativos, postoId }: { ativos: readonly Ativo[]; postoId: string }) {
  const { ator } = useAuth()
  const [recado, setRecado] = useState<Recado | null>(null)

  async function receber(lida: EtiquetaNoPosto) {
    const { situacao, ativo } = lida
    const confere = situacao === 'confere'
    // The signal goes out before the write is awaited, so it reflects the label and not whether
    // the record was saved.
    sinalizarLeitura(confere)
    if (!confere || !ativo) return setRecado({ texto: recadoDaEtiqueta(lida), certo: false })
    // A match is stored as a contagem event on the asset, under the current actor.
    const { gravacao } = eventoDoAtivoComId(ativo, { tipo: 'contagem' }, ator)
    const recusa = await recusaDaGravacao(gravacao, `${ativo.patrimonio}: conferido`)
    // A truthy recusa is the reason the write did not go through, and it is shown inside the
    // failure message.
    setRecado(
      recusa
        ? { texto: `Não deu para registrar ${ativo.patrimonio}: ${recusa}.`, certo: false }
        : { texto: `${ativo.patrimonio} conferido.`, certo: true },
    )
  }

  return (
    <div className="flex flex-col gap-2">
      <ConferenciaDoPosto ativos={ativos} postoId={postoId} aoLer={receber} />
      {recado && (
        <Aviso gravidade={recado.certo ? 'certo' : 'atencao'} papel="status">
          {recado.texto}
        </Aviso>
      )}
    </div>
  )
}
