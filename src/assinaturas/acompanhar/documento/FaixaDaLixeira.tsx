/*
 * Warns that a document is in the trash: who deleted it, when and why, and how long it has left. A
 * hold by a lawsuit replaces the countdown and keeps the restore button for an admin even after
 * the days run out.
 */
import { dataHoraBr, diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Lixeira } from '../../tipos'
import { diasQueRestam } from '../diasQueRestam'

interface Props {
  lixeira: Lixeira
  agoraIso: string
  /** Por um processo: fica, mesmo passado o prazo, e é a hora de o tirar daqui antes que a guarda acabe. */
  guardado: boolean
  ehAdmin: boolean
  ocupado: boolean
  aoRestaurar: () => void
}

export function FaixaDaLixeira({ lixeira, agoraIso, guardado, ehAdmin, ocupado, aoRestaurar }: Props) {
  const { em, porNome, motivo, prazoAte } = lixeira
  const dias = diasQueRestam(lixeira, agoraIso)
  // Zero days left reads as deletion under way rather than as a countdown of zero. With 2 days
  // left the text is "apagado de vez em 2 dias".
  const quando = dias ? `apagado de vez em ${quantidadeComNome(dias, 'dia', 'dias')}` : 'sendo apagado de vez'
  return (
    <Aviso
      gravidade="impede"
      acoes={
        ehAdmin &&
        (dias > 0 || guardado) && (
          <Botao variante="secundario" disabled={ocupado} onClick={aoRestaurar}>
            {ocupado ? 'Restaurando…' : 'Restaurar da lixeira'}
          </Botao>
        )
      }
    >
      <p className="font-semibold">Na lixeira — {guardado ? 'guardado por processo, não será apagado' : quando}</p>
      <p>
        Excluído em {dataHoraBr(em)}
        {porNome && ` por ${porNome}`}.{motivo && ` Motivo: ${motivo}`}
      </p>
      <p>
        Os links de quem assina não funcionam mais e a página de verificação diz "em exclusão".
        {prazoAte && ` Prazo de guarda sugerido: até ${diaBr(prazoAte)}.`}
      </p>
    </Aviso>
  )
}
