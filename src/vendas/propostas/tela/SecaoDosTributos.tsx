/*
 * Shows how taxes enter the price and lets the user compare tax regimes. The proposal is priced
 * once per regime, on a deferred copy so that typing does not wait for it, and the totals go to
 * the cards; choosing a card writes the regime to the form. The mode in force comes from the
 * assembled parameters rather than from the form, and a lock on the regime field governs what may
 * be changed.
 */
import { useDeferredValue, useMemo } from 'react'
import { CampoGerenciado } from '@/data/contador/CampoGerenciado'
import type { TravaDosCampos } from '@/data/contador/useTravaDosCampos'
import { percentualEmTexto } from '@/data/texto/numeros'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import type { RegimeDaProposta } from '@/folha/parametros/formacaoDoPreco'
import { regimeDoPreco } from '../../precos/parametros'
import { avisosFiscaisDaProposta } from '../avisosFiscais'
import { type PropostaComPreco, precificarProposta, type RegrasDoPreco } from '../precoDaProposta'
import { CartaoDeRegime, ID_DO_SELO_DOS_TRIBUTOS } from './CartaoDeRegime'
import type { PropsDaSecao } from './SecaoDoCliente'
import type { PropostaMontada } from './useFontesDaProposta'

/**
 * In cents; null means that regime has no complete price to show.
 */
type TotaisPorRegime = Record<RegimeDaProposta, number | null>

function totaisPorRegime(proposta: PropostaComPreco, regras: RegrasDoPreco): TotaisPorRegime {
  const total = (regime: RegimeDaProposta) => {
    // Only regime is swapped; posts, equipment and the rest stay the same, so the totals differ by
    // the regime alone.
    const { resultado, negociacao } = precificarProposta({ ...proposta, regime }, regras)
    // An incomplete result gives null instead of a partial sum, which would look like a cheaper
    // regime on the card.
    return resultado.completo ? negociacao.precoNegociadoCentavos : null
  }
  // Three full pricings per call, which is why the component memoizes and defers it.
  return { simples: total('simples'), presumido: total('presumido'), real: total('real') }
}

interface Props extends PropsDaSecao {
  doPreco: PropostaComPreco
  montada: PropostaMontada
  regras: RegrasDoPreco
  trava: TravaDosCampos
}

/**
 * The cards appear only in the calculated mode, and a note takes their place while regimes is
 * empty. Switching to the single percentage also puts back the company's regime, unless the field
 * is locked: then the spread of false adds no key and the regime stays as it is.
 */
export function SecaoDosTributos({ form, doPreco, mudar, montada, regras, trava }: Props) {
  const { regimes, empresa, preco } = montada
  const { parametros } = preco
  const calculado = parametros.modoTributo === 'calculado'
  const travado = trava.travado('regime')
  // O preço dos outros regimes pode chegar um instante depois do que se digita.
  const adiado = useDeferredValue(doPreco)
  // While doPreco changes, the urgent render still sees the old adiado and reuses these totals; a
  // later render recalculates. This holds only if doPreco and regras keep their identity between
  // renders that do not change them.
  const totais = useMemo(() => totaisPorRegime(adiado, regras), [adiado, regras])
  // Uses the current form, not the deferred proposal, so the notices can be a moment ahead of the
  // totals.
  const avisos = avisosFiscaisDaProposta(form, parametros, empresa, regras.baseLegal)
  return (
    <SecaoDaPagina>
      <SecaoDoFormulario
        id="tributos"
        titulo="Tributos"
        descricao="O que vai de imposto em cada real do preço."
        acoes={
          <Segmentos
            rotulo="Como os tributos entram no preço"
            opcoes={{ calculado: 'Pelo regime', unico: `${percentualEmTexto(parametros.tributoPct)} para tudo` }}
            valor={calculado ? 'calculado' : 'unico'}
            // Outro que o da empresa mudaria os encargos sem que o percentual único o mostrasse.
            aoMudar={modoTributo =>
              mudar({ modoTributo, ...(modoTributo === 'unico' && !travado && { regime: empresa?.regimeTributario }) })
            }
          />
        }
      >
        {calculado &&
          (regimes.length ? (
            <div className="grid gap-2 md:grid-cols-3">
              {regimes.map(regime => (
                <CartaoDeRegime
                  key={regime.regime}
                  regime={regime}
                  totalCentavos={totais[regime.regime]}
                  escolhido={regime.regime === regimeDoPreco(parametros)}
                  travado={travado}
                  aoEscolher={() => mudar({ regime: regime.regime })}
                />
              ))}
            </div>
          ) : (
            <NotaDoFormulario>Escolha a função de um posto para comparar os regimes.</NotaDoFormulario>
          ))}
        <CampoGerenciado id={ID_DO_SELO_DOS_TRIBUTOS} estado={trava.estado('regime')} />
        {avisos.map(({ titulo, detalhe, gravidade }) => (
          <Aviso key={titulo} gravidade={gravidade === 'trava' ? 'impede' : 'atencao'}>
            <b>{titulo}.</b> {detalhe}
          </Aviso>
        ))}
      </SecaoDoFormulario>
    </SecaoDaPagina>
  )
}
