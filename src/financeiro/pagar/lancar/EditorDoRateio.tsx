/*
 * Edits how one expense is divided among categories and cost centres. It keeps no state: each edit
 * builds a new array for `aoMudar`, and the sum, the difference and the closing message are
 * derived again from `partes`. A sum that does not close is only pointed out here; the error that
 * the form raises arrives in `erro`.
 */
import { X } from 'lucide-react'
import type { ParteDoRateio } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { BotaoAdicionar } from '@/data/ui/formulario/linhas'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { SeletorDeCategoria } from '../../plano/seletores'
import { MINIMO_DE_PARTES } from '../../rateio'
import { SeletorDeDestino } from '../seletores'

interface Props {
  partes: readonly ParteDoRateio[]
  totalCentavos: number
  erro?: string | false | null
  aoMudar: (partes: ParteDoRateio[]) => void
  /**
   * Separate from `aoMudar` because removing parts here stops at the minimum.
   */
  aoDesfazer: () => void
}

const NO_MINIMO = 'O rateio tem pelo menos duas partes — para voltar a uma, use "desfazer a divisão"'

/**
 * With a total of 10000 cents, a sum of 9000 reports 1000 missing and a sum of 10500 reports 500
 * over.
 */
function situacaoDaSoma(soma: number, total: number): string {
  const doTotal = formatarCentavos(total)
  const diferenca = formatarCentavos(Math.abs(total - soma))
  if (soma === total) return `Fecha: ${formatarCentavos(soma)} de ${doTotal}`
  return soma < total ? `Faltam ${diferenca} para fechar ${doTotal}` : `Passou ${diferenca} de ${doTotal}`
}

export function EditorDoRateio({ partes, totalCentavos, erro, aoMudar, aoDesfazer }: Props) {
  // Negative or unfilled amounts count as zero: 5000, -200 and 3000 add up to 8000.
  const soma = partes.reduce((total, { centavos }) => total + Math.max(0, centavos || 0), 0)
  // Positive when money is still to be divided, negative when the parts exceed the total.
  const falta = totalCentavos - soma
  const ultima = partes.at(-1)
  const noMinimo = partes.length <= MINIMO_DE_PARTES
  // `with` copies the array, since the parts are read-only, and throws for an index out of range.
  // The indexes come from the list itself.
  const mudar = (i: number, campos: Partial<ParteDoRateio>) => aoMudar(partes.with(i, { ...partes[i]!, ...campos }))
  // A new part takes what is missing: 6000 and 3000 out of 10000 give it 1000. With nothing
  // missing, or an excess, it starts at zero.
  const nova = { categoriaId: null, postoId: null, centroCustoId: null, centavos: Math.max(0, falta) }

  // The button on the last part adds the signed difference: 8000 and 2500 out of 10000 turn 2500
  // into 2000. It stops at zero, so 10200 and 300 become 10200 and 0, still 200 over. The
  // percentage is shown only with a positive total, which avoids dividing by zero: 3333 of 10000
  // reads 33,3%. Selectors that come back empty are stored as null, as in a new part.
  return (
    <GrupoForm label={`Valor dividido em ${partes.length} partes`} error={erro}>
      <div className="flex flex-col gap-2 rounded-lg border border-slate-200 bg-slate-50 p-3">
        <p className="text-xs text-slate-600">
          Um lançamento só, com um pagamento só — mas o custo de cada parte vai para a categoria e o centro dela na DRE,
          no fluxo de caixa, no orçamento e na margem de cada posto.
        </p>
        {partes.map((parte, i) => (
          <div
            key={i}
            className="grid items-center gap-2 max-sm:border-t max-sm:border-slate-200 max-sm:pt-2 sm:grid-cols-[minmax(0,1fr)_minmax(0,1fr)_14rem]"
          >
            <SeletorDeCategoria
              aria-label={`Categoria da parte ${i + 1}`}
              vazio="— categoria —"
              value={parte.categoriaId}
              aoMudar={id => mudar(i, { categoriaId: id || null })}
            />
            <SeletorDeDestino
              aria-label={`Centro de custo da parte ${i + 1}`}
              destino={parte}
              aoMudar={novo => mudar(i, { postoId: novo.postoId || null, centroCustoId: novo.centroCustoId || null })}
            />
            <div className="grid grid-cols-[minmax(0,1fr)_3rem_auto] items-center gap-1">
              <CampoDinheiro
                aria-label={`Valor da parte ${i + 1}`}
                valueCents={parte.centavos}
                aoMudar={centavos => mudar(i, { centavos })}
              />
              <span className="text-right text-xs tabular-nums">
                {totalCentavos > 0 &&
                  parte.centavos > 0 &&
                  `${((parte.centavos * 100) / totalCentavos).toFixed(1).replace('.', ',')}%`}
              </span>
              <BotaoIcone
                title={noMinimo ? NO_MINIMO : 'Tirar esta parte'}
                disabled={noMinimo}
                onClick={() => aoMudar(partes.toSpliced(i, 1))}
              >
                <X aria-hidden size={16} />
              </BotaoIcone>
            </div>
          </div>
        ))}
        <div className="flex flex-wrap gap-2">
          <BotaoAdicionar onClick={() => aoMudar([...partes, nova])}>Adicionar parte</BotaoAdicionar>
          {falta !== 0 && ultima && (
            <Botao
              variante="secundario"
              onClick={() => mudar(partes.length - 1, { centavos: Math.max(0, ultima.centavos + falta) })}
            >
              {falta > 0 ? 'Pôr o que falta na última parte' : 'Tirar o excesso da última parte'}
            </Botao>
          )}
          <Botao variante="fantasma" onClick={aoDesfazer}>
            desfazer a divisão
          </Botao>
        </div>
        <Aviso gravidade={falta ? 'atencao' : 'certo'} papel="status">
          {situacaoDaSoma(soma, totalCentavos)}
        </Aviso>
      </div>
    </GrupoForm>
  )
}
