/*
 * Turns the result of a batch into a notice: the sentence of what was done, then one collapsible
 * group for each reason, with links to the documents left out. `pulados` decides the rest: empty,
 * the tone is 'certo' and there are no groups; otherwise it is 'atencao'. The links stay outside
 * `Dito`, which holds just the text to be announced.
 */
import { X } from 'lucide-react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Dito } from '@/data/ui/avisos/Dito'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { linkDoEnvelope } from '../../envelope/situacao'
import type { ResultadoDoLote } from './useAcaoEmLote'

interface Props {
  resultado: ResultadoDoLote
  aoFechar: () => void
}

/**
 * Takes just the length, so it serves both the whole list and one group. Three skipped for two
 * reasons give "3 não mudaram" in the hidden text, then "2 não mudaram" and "1 não mudou" on the
 * groups.
 */
const naoMudaram = ({ length }: readonly unknown[]) => quantidadeComNome(length, 'não mudou', 'não mudaram')

/** Os que ficaram de fora, juntos pelo motivo. */
export const AvisoDoLote = ({ resultado: { feito, pulados }, aoFechar }: Props) => (
  <Aviso
    gravidade={pulados.length ? 'atencao' : 'certo'}
    acoes={
      <BotaoIcone title="Fechar o resultado" onClick={aoFechar}>
        <X aria-hidden size={16} />
      </BotaoIcone>
    }
  >
    <Dito className="font-medium">
      {feito}
      {pulados.length > 0 && <span className="sr-only"> {naoMudaram(pulados)}.</span>}
    </Dito>
    {[...agruparPor(pulados, ({ motivo }) => motivo)].map(([motivo, deles]) => (
      <details key={motivo}>
        <summary className="cursor-pointer">
          {naoMudaram(deles)}: {motivo}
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
