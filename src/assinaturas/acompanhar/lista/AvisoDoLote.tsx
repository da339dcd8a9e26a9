import { X } from 'lucide-react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { linkDoEnvelope } from '../../envelope/situacao'
import type { ResultadoDoLote } from './useAcaoEmLote'

interface Props {
  resultado: ResultadoDoLote
  aoFechar: () => void
}

/** Os que ficaram de fora, juntos pelo motivo. */
export const AvisoDoLote = ({ resultado: { feito, pulados }, aoFechar }: Props) => (
  <Aviso
    gravidade={pulados.length ? 'atencao' : 'certo'}
    papel="status"
    acoes={
      <BotaoIcone title="Fechar o resultado" onClick={aoFechar}>
        <X aria-hidden size={16} />
      </BotaoIcone>
    }
  >
    <p className="font-medium">{feito}</p>
    {[...agruparPor(pulados, ({ motivo }) => motivo)].map(([motivo, deles]) => (
      <details key={motivo}>
        <summary className="cursor-pointer">
          {quantidadeComNome(deles.length, 'não mudou', 'não mudaram')}: {motivo}
        </summary>
        <ul className="list-disc pl-5">
          {deles.map(({ id, titulo }) => (
            <li key={id}>
              <LinkDeRota to={linkDoEnvelope(id)}>{titulo}</LinkDeRota>
            </li>
          ))}
        </ul>
      </details>
    ))}
  </Aviso>
)
