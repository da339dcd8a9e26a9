/*
 * Shows the suggested price adjustment of a contract, lets a permitted user apply it, and lists
 * the adjustments already applied. The suggestion comes from `lido` and is turned into a ready
 * record; that same record feeds the customer letter and the apply flow. Applying computes the
 * resulting contract, asks for confirmation with the effects spelled out, checks that the contract
 * did not change meanwhile, and only then writes. A ref tracks the latest contract across that
 * wait.
 */
import { useEffect, useRef } from 'react'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { abrirPapel } from '@/data/papel/abrir'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { Aviso, AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import type { Contrato, Fatura, ReajusteDoContrato } from '../../tipos'
import { aplicarReajuste, contratoReajustado } from '../aplicarReajuste'
import { porAcertarNosFaturados } from '../mesCobrado'
import { INDICES_COM_SERIE, reajusteDaSugestao, type ValorReajustado } from '../reajusteContrato'
import { reajustesEmOrdem } from '../valorDoMes'
import { cartaDoReajuste } from './cartaDoReajuste'
import { marcoDoReajuste } from './linhaDoTempoDoContrato'
import { LinhaDoMarco, Lista, type PropsDaAba } from './pecas'

const dePara = ({ deCentavos, paraCentavos }: Pick<ValorReajustado, 'deCentavos' | 'paraCentavos'>) =>
  `${formatarCentavos(deCentavos)} → ${formatarCentavos(paraCentavos)}`

/**
 * Resolves according to the user's answer. With more than one entry in `valores` the dialog lists
 * a from/to line per starting month; with one or none it shows just the current and new monthly
 * value taken from the adjustment itself. An empty `aviso` becomes undefined, so no blank warning
 * is passed on.
 */
const confirmarReajuste = (
  { em, indice, percentualPct, deCentavos, paraCentavos }: ReajusteDoContrato,
  valores: readonly ValorReajustado[],
  { lido }: PropsDaAba,
  aviso: string,
) =>
  pedirConfirmacao({
    titulo: `Aplicar o reajuste no contrato ${lido.contrato.numero}?`,
    tom: 'atencao',
    mensagem: 'O valor novo é gravado no contrato e a próxima fatura já sai com ele.',
    detalhes: [
      { rotulo: 'Cliente', valor: lido.cliente },
      { rotulo: 'Índice', valor: `${indice} · ${percentualEmTexto(percentualPct)} em 12 meses` },
      { rotulo: 'A partir de', valor: diaBr(em) },
      ...(valores.length > 1
        ? valores.map(um => ({ rotulo: `Valor mensal desde ${mesBr(um.desde.slice(0, 7))}`, valor: dePara(um) }))
        : [
            { rotulo: 'Valor mensal hoje', valor: formatarCentavos(deCentavos) },
            { rotulo: 'Valor mensal novo', valor: formatarCentavos(paraCentavos) },
          ]),
    ],
    aviso: aviso || undefined,
    confirmar: 'Aplicar o reajuste',
  })

/**
 * The suggestion notice turns to 'atencao' only when diasParaAniversario is below zero; on the day
 * itself, at 0, it is still 'info'. Applying requires the 'editar' permission, while the letter is
 * offered to whoever sees a ready suggestion.
 */
export function CartaoDoReajuste({ faturas, ...props }: PropsDaAba & { faturas: readonly Fatura[] }) {
  const { contrato, reajuste: sugestao, hoje } = props.lido
  const { ator } = useAuth()
  const notify = useToast()
  const { gravar, gravando } = useGravacao()
  // Uses || rather than ??, so an empty name also falls back to the e-mail and then to 'alguém'.
  // When the result is falsy, both buttons are hidden and only the explanation remains.
  const pronto = reajusteDaSugestao(sugestao, ator?.nome || ator?.email || 'alguém')
  // Holds the contract of the latest render so that `aplicar`, which closes over an older one, can
  // see what is current after its await.
  const deAgora = useRef<Contrato | null>(null)
  useEffect(() => {
    deAgora.current = contrato
    // On a contract change the cleanup runs just before the effect stores the new one, so the ref
    // is refilled at once. After unmounting nothing refills it, which is how `aplicar` learns that
    // the card is gone.
    return () => {
      deAgora.current = null
    }
  }, [contrato])

  // Serves both the suggestion and past adjustments. A message returned by abrirPapel is shown as
  // an error; a falsy return means there is nothing to report.
  function imprimir(reajuste: ReajusteDoContrato) {
    const recado = abrirPapel(cartaDoReajuste(reajuste, contrato, props.cadastros), 'a carta')
    if (recado) notify(recado, 'error')
  }

  // Order matters here: the effects are computed before the question so the user confirms real
  // figures, and the contract is checked again after the answer because the dialog can stay open
  // for a long time.
  async function aplicar(novo: ReajusteDoContrato) {
    const { valores = [] } = sugestao ?? {}
    const depois = contratoReajustado(contrato, novo, valores, hoje)
    const porAcertar = porAcertarNosFaturados(contrato, depois, faturas, props.cadastros.clientes).join(' ')
    // The ref is read only after the answer arrives. A refusal, or a card unmounted in the
    // meantime, ends the flow without writing.
    if (!(await confirmarReajuste(novo, valores, props, porAcertar)) || !deAgora.current) return
    const atual = deAgora.current
    // Compares the value the user saw with the current one: if 100000 centavos were on screen and
    // the contract now holds 110000, the confirmed figures no longer apply and nothing is written.
    // Changes to other fields do not stop the flow.
    if (atual.valorMensalCentavos !== contrato.valorMensalCentavos)
      return notify('O valor do contrato mudou enquanto você conferia. Veja o reajuste de novo.', 'error')
    await gravar(async () => {
      // Writes from `atual`, not from the `contrato` captured when the button was clicked, so
      // edits to other fields made during the dialog are the starting point.
      await aplicarReajuste(atual, novo, valores)
      return `Contrato ${atual.numero} reajustado: ${dePara(valores.at(-1)!)}.`
    }, 'aplicar o reajuste')
  }

  return (
    <Cartao>
      <CartaoTitulo>Reajuste</CartaoTitulo>
      {sugestao && (
        <Aviso className="mb-3" gravidade={sugestao.diasParaAniversario < 0 ? 'atencao' : 'info'}>
          {sugestao.explicacao}
          {pronto && props.cadastros.indices?.exemplo && (
            <AvisoEmLinha>Índices de exemplo: não são os oficiais.</AvisoEmLinha>
          )}
          {pronto && (
            <div className="mt-2 flex flex-wrap gap-2">
              {ator && atorPode(ator, 'editar') && (
                <Botao disabled={gravando} onClick={() => aplicar(pronto)}>
                  Aplicar o reajuste
                </Botao>
              )}
              <Botao variante="secundario" onClick={() => imprimir(pronto)}>
                Carta ao cliente
              </Botao>
            </div>
          )}
        </Aviso>
      )}
      <Lista vazio="Nenhum reajuste aplicado.">
        {reajustesEmOrdem(contrato)
          .reverse()
          .map((reajuste, i) => {
            // A letter is offered only for indices listed in INDICES_COM_SERIE. For others the
            // expression is false, which React draws as nothing.
            const carta = INDICES_COM_SERIE.includes(reajuste.indice) && (
              <Botao
                variante="fantasma"
                aria-label={`Carta de ${diaBr(reajuste.em)}`}
                onClick={() => imprimir(reajuste)}
              >
                Carta
              </Botao>
            )
            return <LinhaDoMarco key={i} marco={marcoDoReajuste(reajuste)} hoje={hoje} fim={carta} />
          })}
      </Lista>
    </Cartao>
  )
}
