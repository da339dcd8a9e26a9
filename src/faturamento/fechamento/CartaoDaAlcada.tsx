/*
 * Card that sets, for each action in ACOES_COM_ALCADA, the amount above which another person must
 * approve it. Each row has a checkbox and, while it is checked, a money field; both write to the
 * same key of the values held by useSecaoDoControle, and the button saves them through
 * salvarSecaoDoControle.
 */
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { ACOES_COM_ALCADA, type AlcadaDoFaturamento, ROTULOS_DA_ACAO } from '../aprovar/tipos'
import { useSecaoDoControle } from './useSecaoDoControle'

/**
 * null and 0 are opposites: no approval at all, and approval for any amount. A plain falsy test
 * would merge them.
 */
const quandoPede = (limite: number | null): string =>
  limite === null ? 'Sem aprovação.' : limite === 0 ? 'Sempre pede aprovação.' : 'Pede aprovação acima do valor.'

export function CartaoDaAlcada({ alcada, podeMudar }: { alcada: AlcadaDoFaturamento; podeMudar: boolean }) {
  // valores is what is being edited, while alcada is still read below as the starting point.
  // Unchecking writes null; checking again brings back the limit in alcada, say 50,000 cents, or 0
  // if it had none, which asks for approval every time until an amount is typed.
  const { valores, mudar, podeSalvar, salvarSecaoDoControle } = useSecaoDoControle('alcada', alcada)
  return (
    <Cartao>
      <CabecalhoDoCartao
        apoio="O que só vale depois de outra pessoa aprovar. Só o Admin muda."
        acoes={
          podeMudar && (
            <Botao variante="secundario" disabled={!podeSalvar} onClick={salvarSecaoDoControle}>
              Gravar a alçada
            </Botao>
          )
        }
      >
        Alçada do faturamento
      </CabecalhoDoCartao>
      <div className="flex flex-col gap-3">
        {ACOES_COM_ALCADA.map(acao => (
          <div key={acao} className="flex flex-wrap items-center justify-between gap-x-4 gap-y-1">
            <LinhaDeMarcar
              checked={valores[acao] !== null}
              disabled={!podeMudar}
              detalhe={quandoPede(valores[acao])}
              aoMudar={marcado => mudar({ [acao]: marcado ? (alcada[acao] ?? 0) : null })}
            >
              {ROTULOS_DA_ACAO[acao]}
            </LinhaDeMarcar>
            {valores[acao] !== null && (
              <CampoDinheiro
                aria-label={`${ROTULOS_DA_ACAO[acao]}: acima de`}
                className="w-40"
                disabled={!podeMudar}
                valueCents={valores[acao]}
                aoMudar={centavos => mudar({ [acao]: centavos })}
              />
            )}
          </div>
        ))}
      </div>
    </Cartao>
  )
}
