/*
 * Shows one leg of the route as an editable row: description, fare, trips per day and the card
 * that pays for it. The row keeps no state; a field sends the parent just the part that changed,
 * and the parent merges it into the leg. The amount shown comes from valorDoTrecho, which looks at
 * the leg together with the fare table, and a zero result turns into a red warning. Below the
 * fields, a short note tells when the leg ends up charged to a different card or has no card at
 * all.
 */
import type { TrechoDeVt } from '@/cadastro/tipos'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover, CartaoDeLinha } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import type { TarifaVt } from '../../tipos'
import { nomeDoSistema } from '../cartoes'
import type { CartaoDoTrecho } from '../cartoesDaRota'
import { EscolhaDoCartao } from '../tela/EscolhaDoCartao'
import { valorDoTrecho } from '../valeTransporte'

interface PropsDoTrecho {
  trecho: TrechoDeVt
  numero: number
  tabela: readonly TarifaVt[]
  /**
   * When undefined, the note about where the leg is paid is left out and the automatic option
   * reads 'Não definido'.
   */
  cartao: CartaoDoTrecho | undefined
  mudar: (parte: Partial<TrechoDeVt>) => void
  remover: () => void
}

/**
 * Upper bound applied to whatever is typed as trips per day.
 */
const MAXIMO_DE_VIAGENS = 12
/**
 * Option value for a leg without a table fare. It must not match the id of a fare, because
 * escolherTarifa relies on finding nothing for it.
 */
const AVULSO = ''

/**
 * A card chosen by hand wins over the derived one. With derivado 'A', no choice and pagoEm ['A',
 * 'B'], the note names B, since A is already visible in the card field. If pagoEm adds nothing
 * new, the note stays silent when a card is known and asks for a choice when none is.
 */
function OndeSePaga({ cartao }: { cartao: CartaoDoTrecho }) {
  const { derivado, escolhido, porqueDerivado, pagoEm } = cartao
  const proprio = escolhido ?? derivado
  const outros = pagoEm.filter(sistema => sistema !== proprio)
  if (outros.length)
    return (
      <p className="text-xs text-slate-600">
        Nesta rota, pago no {outros.map(nomeDoSistema).join(' e ')} (integração).
      </p>
    )
  return proprio ? null : (
    <p className="text-xs text-amber-800">{porqueDerivado || 'sem cartão definido'} — escolha o cartão.</p>
  )
}

export function LinhaDoTrecho({ trecho, numero, tabela, cartao, mudar, remover }: PropsDoTrecho) {
  // Zero is treated as a missing fare: it paints the current value red and brings up the warning
  // at the end of the row.
  const valor = valorDoTrecho(trecho, tabela)
  // Picking a fare also copies its mode and amount into the leg. Going back to the loose value
  // clears only tarifaId, so the last copied amount remains as the starting point of the manual
  // field.
  const escolherTarifa = (id: string) => {
    const tarifa = tabela.find(outra => outra.id === id)
    mudar(tarifa ? { tarifaId: id, modo: tarifa.modo, tarifaCentavos: tarifa.valorCentavos } : { tarifaId: null })
  }
  // Drops everything that is not a digit and caps the result: '2x' gives 2, '45' gives 12, and a
  // text with no digits gives 0. The leg therefore never receives NaN or a negative number.
  const viagens = (texto: string) => Math.min(MAXIMO_DE_VIAGENS, Number(texto.replace(/\D/g, '')) || 0)
  return (
    <CartaoDeLinha
      titulo={trecho.descricao || `Trecho ${numero}`}
      acoes={<BotaoRemover rotulo="Remover trecho" onClick={remover} />}
    >
      <div className="grid grid-cols-2 gap-x-4 gap-y-3 lg:grid-cols-[2fr_2fr_1fr_6rem_2fr]">
        <CampoForm label="Linha / serviço" className="max-sm:col-span-2">
          <CampoTexto
            value={trecho.descricao}
            placeholder="Ex.: 830 — Sepetiba × Campo Grande"
            aoMudar={descricao => mudar({ descricao })}
          />
        </CampoForm>
        <CampoForm label="Tarifa" className="max-sm:col-span-2">
          <Selecao ordenar value={trecho.tarifaId ?? AVULSO} aoEscolher={escolherTarifa}>
            <option value={AVULSO}>Valor avulso…</option>
            {tabela.map(({ id, nome, valorCentavos }) => (
              <option key={id} value={id}>
                {`${nome} — ${formatarCentavos(valorCentavos)}`}
              </option>
            ))}
          </Selecao>
        </CampoForm>
        {trecho.tarifaId ? (
          <div>
            <p className="mb-1 min-h-5 text-sm leading-5 font-medium text-slate-700">Valor vigente</p>
            <p className={juntarClasses('py-2 text-sm tabular-nums', valor ? 'text-slate-900' : 'text-red-700')}>
              {formatarCentavos(valor)}
            </p>
          </div>
        ) : (
          <CampoForm label="Valor avulso">
            <CampoDinheiro valueCents={trecho.tarifaCentavos} aoMudar={tarifaCentavos => mudar({ tarifaCentavos })} />
          </CampoForm>
        )}
        <CampoForm label="Viagens/dia">
          <CampoTexto
            inputMode="numeric"
            className="text-right tabular-nums"
            value={trecho.viagensDia}
            aoMudar={viagensDia => mudar({ viagensDia: viagens(viagensDia) })}
          />
        </CampoForm>
        <EscolhaDoCartao
          rotulo="Cartão"
          className="max-sm:col-span-2"
          automatico={`${cartao?.derivado ? nomeDoSistema(cartao.derivado) : 'Não definido'} (automático)`}
          sistema={trecho.cartao}
          aoMudar={sistema => mudar({ cartao: sistema })}
        />
      </div>
      {cartao && <OndeSePaga cartao={cartao} />}
      {!valor && (
        <p className="text-sm text-red-700">
          ⚠ Tarifa zerada — preencha o valor (na tabela do DP ou avulso), senão a folha sai errada.
        </p>
      )}
    </CartaoDeLinha>
  )
}
