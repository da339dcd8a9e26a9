/*
 * Lists the work posts whose result for the month is negative, after their share of the overhead.
 * It filters the post analysis from useMargensDoMes, keeps its order and shows a window of the
 * rows. Without analyses the unread card appears, and with no losing post the card disappears.
 */
import { MapPinOff } from 'lucide-react'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { avisosDaMargemDosPostos } from '@/financeiro/margens/margemPostos'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { useMargensDoMes } from './useMargensDoMes'

export function CartaoPostosComPrejuizo() {
  const { analises, leitura, porque, mes, dre, nomeDoCliente, semFolha, semEmpresa } = useMargensDoMes()
  // The comparison is strict, so a post that breaks even at 0 is left out. The fallback to an
  // empty list gives the window hook a length while there are no analyses.
  const perdem = analises?.postos.linhas.filter(({ resultadoCentavos }) => resultadoCentavos < 0) ?? []
  const janela = useJanelaDaLista(perdem.length)
  if (!analises)
    return (
      <CartaoSemLeitura
        titulo="Posto que dá prejuízo"
        icone={<MapPinOff />}
        leitura={leitura}
        motivo={porque(
          'Não consegui ler faturas e despesas agora — sem os dois lados não dá para dizer que um posto dá prejuízo.',
        )}
      />
    )
  if (!perdem.length) return null
  // The notices are computed from the full post analysis, including posts that make money, and
  // need the guard above to have passed.
  const avisos = avisosDaMargemDosPostos(analises.postos)
  return (
    <MolduraDoCartao
      titulo={`${pluralizar(perdem.length, 'posto dá', 'postos dão')} prejuízo em ${mes}`}
      icone={<MapPinOff />}
      tom="ruim"
      rodape={`${semFolha}competência ${mes} · já com a parte rateada da estrutura${avisos ? ` · ${avisos}` : ''}${semEmpresa}`}
      atalho={{ para: dre, texto: 'abrir posto a posto no DRE' }}
    >
      {perdem.slice(janela.inicio, janela.fim).map(linha => {
        // A percentage is shown only for positive revenue; otherwise the row says that no revenue
        // was attributed. The payroll remark needs a direct cost above zero together with a zero
        // or absent payroll cost, so a post with no direct cost does not get it.
        const { postoId, postoNome, clienteId, resultadoCentavos, resultadoPct, receitaCentavos } = linha
        // A client without a known name is simply omitted, since the post name already identifies
        // the row.
        const cliente = nomeDoCliente(clienteId)
        return (
          <LinhaDoCartao key={postoId} tom="ruim">
            <b>{postoNome}</b>
            {cliente && <TextoApagado> · {cliente}</TextoApagado>} — <b>{formatarCentavos(resultadoCentavos)}</b>
            <TextoApagado>
              {receitaCentavos > 0
                ? ` (${percentualEmTexto(resultadoPct)})`
                : ' · nenhuma receita atribuída a este posto no mês'}
              {linha.custoDiretoCentavos > 0 && !linha.custoDeFolhaCentavos && ' · sem custo de folha ainda'}
            </TextoApagado>
          </LinhaDoCartao>
        )
      })}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
