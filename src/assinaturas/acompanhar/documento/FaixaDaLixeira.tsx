import { dataHoraBr, diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Lixeira } from '../../tipos'
import { diasQueRestam } from '../diasQueRestam'

interface Props {
  lixeira: Lixeira
  agoraIso: string
  ehAdmin: boolean
  ocupado: boolean
  aoRestaurar: () => void
}

export function FaixaDaLixeira({ lixeira, agoraIso, ehAdmin, ocupado, aoRestaurar }: Props) {
  const { em, porNome, motivo, prazoAte } = lixeira
  const dias = diasQueRestam(lixeira, agoraIso)
  return (
    <Aviso
      gravidade="impede"
      acoes={
        ehAdmin &&
        dias > 0 && (
          <Botao variante="secundario" disabled={ocupado} onClick={aoRestaurar}>
            {ocupado ? 'Restaurando…' : 'Restaurar da lixeira'}
          </Botao>
        )
      }
    >
      <p className="font-semibold">
        Na lixeira — {dias ? `apagado de vez em ${quantidadeComNome(dias, 'dia', 'dias')}` : 'sendo apagado de vez'}
      </p>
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
