/*
 * Warns that items were left out because nobody has confirmed the month billing starts, and lets
 * an editor confirm the month on screen. It draws nothing when escondidasPelaSugestao finds no
 * such item. The month is the one of the central unless the caller passes another.
 */
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { confirmarInicio } from '../../emitir/confirmarInicio'
import { escondidasPelaSugestao } from '../../emitir/inicioDoFaturamento'
import { quantoValem } from '../../emitir/leituraDoAFaturar'
import type { PropsComLeitura } from '../MolduraDoAFaturar'

/** A primeira fatura de quem acabou de chegar: a sugestão, que é o mês em curso, a deixaria escondida. */
export function AntesDoInicio({
  central: { podeEditar, controles, ...central },
  leitura: { antes, inicios },
  competencia = central.competencia,
}: PropsComLeitura & { competencia?: Mes }) {
  const { gravar, gravando } = useGravacao()
  const itens = escondidasPelaSugestao(antes.itens, inicios, competencia)
  if (!itens.length) return null
  const mes = mesBr(competencia)
  // One entry per company, however many items it has. Items without empresaId share an empty
  // string: two items of company A and one without a company give ['A', ''].
  const empresaIds = [...new Set(itens.map(({ empresaId = '' }) => empresaId))]
  // Confirms the start for all the companies found above in one call, with the same month and the
  // same author.
  const comecar = () => confirmarInicio(empresaIds, competencia, controles.quem)
  return (
    <Aviso
      acoes={
        podeEditar && (
          <Botao disabled={gravando} onClick={() => gravar(comecar, 'gravar o início do faturamento')}>
            Começar a faturar em {mes}
          </Botao>
        )
      }
    >
      <p className="font-semibold">
        Fora da lista em {mes}: {quantoValem(itens)}
      </p>
      <p>Ninguém confirmou ainda em que mês o faturamento começa neste sistema, e os anteriores não aparecem.</p>
    </Aviso>
  )
}
