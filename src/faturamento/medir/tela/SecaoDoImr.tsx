/*
 * Edits the failure indicators of a measurement and the two numbers that set the maximum
 * deduction. It holds no state: each edit builds a new indicadores or imr and passes it to mudar,
 * which merges it into the draft and brings the result back as props. When the measurement is not
 * open, the fieldset disables the inputs and the add and remove buttons are not rendered.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoPercentual } from '@/data/ui/formulario/CampoPercentual'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoAdicionar, BotaoRemover, CartaoDeLinha } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { IMR_PADRAO } from '../coberturaDosPostos'
import type { IndicadorDoImr } from '../tipos'
import { CampoDeContagem } from './CampoDeContagem'
import type { PropsDaSecao } from './useEdicaoDaMedicao'

export function SecaoDoImr({ edicao: { medicao, aberta, mudar } }: PropsDaSecao) {
  // The fallback serves a closed measurement stored without imr; an open one already gets the same
  // default from rascunhoDe.
  const { indicadores, imr = IMR_PADRAO } = medicao
  // Copies the array and replaces only position i, spreading the old indicator first so the fields
  // not in campos survive. The index comes from the map over this same array, which is why the
  // element is known to exist. For example, trocar(1, { pontosObtidos: 3 }) leaves the second
  // indicator's name and maximum as they were.
  const trocar = (i: number, campos: Partial<IndicadorDoImr>) =>
    mudar({ indicadores: indicadores.with(i, { ...indicadores[i]!, ...campos }) })
  // A new indicator starts with 0 points out of 10, so adding one brings no failure points by
  // itself. The id serves as the React key, which keeps each card tied to its own inputs when an
  // earlier one is removed, even while names are empty or equal.
  const adicionar = () =>
    mudar({ indicadores: [...indicadores, { id: novoId(), nome: '', pontosMaximos: 10, pontosObtidos: 0 }] })
  return (
    <SecaoDoFormulario
      id="imr"
      titulo="Indicadores (IMR)"
      descricao="Os pontos são de falha: quanto mais pontos, maior a glosa sobre o que sobra dos postos."
    >
      <fieldset disabled={!aberta} className="min-w-0 space-y-3">
        {indicadores.map((indicador, i) => (
          <CartaoDeLinha
            key={indicador.id}
            titulo={indicador.nome || 'Novo indicador'}
            acoes={aberta && <BotaoRemover onClick={() => mudar({ indicadores: indicadores.toSpliced(i, 1) })} />}
          >
            <GradeDoFormulario minimo="8rem">
              <CampoForm label="Indicador">
                <CampoTexto value={indicador.nome} aoMudar={nome => trocar(i, { nome })} />
              </CampoForm>
              <CampoDeContagem
                rotulo="Pontos no mês"
                valor={indicador.pontosObtidos}
                aoMudar={pontosObtidos => trocar(i, { pontosObtidos })}
              />
              <CampoDeContagem
                rotulo="Máximo de pontos"
                valor={indicador.pontosMaximos}
                aoMudar={pontosMaximos => trocar(i, { pontosMaximos })}
              />
            </GradeDoFormulario>
          </CartaoDeLinha>
        ))}
        {indicadores.length > 0 && (
          <GradeDoFormulario>
            <CampoForm label="Glosa máxima">
              <CampoPercentual
                value={imr.percentualMaximo ?? 0}
                aoMudar={percentualMaximo => mudar({ imr: { ...imr, percentualMaximo } })}
              />
            </CampoForm>
            <CampoDeContagem
              rotulo="Pontos que dão a glosa máxima"
              valor={imr.pontosParaMaximo}
              aoMudar={pontosParaMaximo => mudar({ imr: { ...imr, pontosParaMaximo } })}
            />
          </GradeDoFormulario>
        )}
        {aberta ? (
          <BotaoAdicionar onClick={adicionar}>Adicionar indicador</BotaoAdicionar>
        ) : (
          !indicadores.length && <p className="text-sm text-slate-500">Sem indicadores neste mês.</p>
        )}
      </fieldset>
    </SecaoDoFormulario>
  )
}
