/*
 * Edits the company's commercial parameters, from which new proposals are priced. The outer window
 * waits until the parameters have been read from the database, then mounts the form, which takes
 * its starting values once. The sections share one draft: each receives the form and a mudar that
 * merges a partial change into it. Saving sends the opening values together with the edited ones,
 * and the window closes only if the save succeeds.
 */
import { useState } from 'react'
import { type ParametrosDaTela, useParametrosDP } from '@/cadastro/parametros'
import { hoje } from '@/data/calendario/fuso'
import { percentualEmTexto } from '@/data/texto/numeros'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoPercentual } from '@/data/ui/formulario/CampoPercentual'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { irpjCsllNaMargemHoje } from '@/faturamento/tributos/lucroPresumido'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { ROTULO_DO_DIVISOR } from '../../precos/divisor'
import { totalDosEncargos } from '../../precos/encargosGrupos'
import { REGIMES_DA_PROPOSTA, regimeDoPreco } from '../../precos/parametros'
import { CamposDaCascata } from '../../precos/tela/CamposDaCascata'
import { CamposDosEncargos } from '../../precos/tela/CamposDosEncargos'
import { CamposDosInsumos } from '../../precos/tela/CamposDosInsumos'
import {
  abrirParametros,
  type FormularioDosParametros,
  salvarParametrosComerciais,
  seguirALei,
} from '../salvarParametros'

/**
 * The keys are the values stored in modoTributo; the texts are only what the selector shows.
 */
const MODOS = { calculado: 'Calculados pelo regime e pela função', unico: 'Um percentual para tudo' } as const

/**
 * Each id is repeated on the matching section in the form below, so the two must change together.
 */
const SECOES = [
  { id: 'tributos', titulo: 'Tributos' },
  { id: 'encargos', titulo: 'Encargos sociais' },
  { id: 'insumos', titulo: 'Insumos e benefícios' },
  { id: 'cobertura', titulo: 'Cobertura e adicionais' },
  { id: 'margem', titulo: 'Administração e lucro' },
]

interface PropsDaSecao {
  form: FormularioDosParametros
  /**
   * Takes only the fields that change. The merge is shallow, so a nested object has to be passed
   * whole.
   */
  mudar: (mudanca: Partial<FormularioDosParametros>) => void
}

/**
 * Which fields appear depends on the mode and the regime: the single percentage shows outside the
 * calculated mode, and the IRPJ + CSLL field only in calculated mode under 'presumido'. Hidden
 * fields keep their values in the form, because hiding them calls no mudar.
 */
function SecaoDosTributos({ form, mudar }: PropsDaSecao) {
  const { irpjCsllPresumidoPct: informado, receitaAnualCentavos, seguirLei } = form
  // A form without modoTributo counts as not calculated, which agrees with the selector falling
  // back to 'unico'.
  const calculado = form.modoTributo === 'calculado'
  // The legal percentage is worked out on each render for today's date and the revenue typed in
  // the form, so changing the revenue can change it before saving.
  const { margemPct } = irpjCsllNaMargemHoje({ dia: hoje(), receitaAnualCentavos })
  // The law's value applies when no number was given or when the flag says to follow it. The test
  // is on the type, not on truthiness, so a typed 0 counts as the company's own percentage and not
  // as a blank.
  const daLei = typeof informado !== 'number' || seguirLei?.irpjCsllPresumidoPct === true
  // Choosing a regime writes regime and simplesNacional in the same change, so the two cannot
  // disagree. A revenue of zero is stored as null, meaning not informed. Typing in the IRPJ + CSLL
  // field stores the number and also passes false to seguirALei; without that, a flag already set
  // would keep daLei true and the field would go on showing the law's percentage. The button
  // passes true to go back to it.
  return (
    <SecaoDoFormulario id="tributos" titulo="Tributos">
      <GradeDoFormulario>
        <CampoForm label="Os tributos são">
          <Selecao
            opcoes={MODOS}
            value={form.modoTributo ?? 'unico'}
            aoEscolher={modoTributo => mudar({ modoTributo })}
          />
        </CampoForm>
        <CampoForm label="Regime da empresa">
          <Selecao
            opcoes={REGIMES_DA_PROPOSTA}
            value={regimeDoPreco(form)}
            aoEscolher={regime => mudar({ regime, simplesNacional: regime === 'simples' })}
          />
        </CampoForm>
        {!calculado && (
          <CampoForm label="Percentual de tributos">
            <CampoPercentual value={form.tributoPct} aoMudar={tributoPct => mudar({ tributoPct })} />
          </CampoForm>
        )}
        <CampoForm label="Receita do ano" hint="Diz a faixa do Simples e o adicional do Presumido.">
          <CampoDinheiro
            valueCents={receitaAnualCentavos}
            aoMudar={centavos => mudar({ receitaAnualCentavos: centavos || null })}
          />
        </CampoForm>
        {calculado && regimeDoPreco(form) === 'presumido' && (
          <CampoForm
            label="IRPJ + CSLL do Lucro Presumido"
            hint={daLei ? 'Segue a lei.' : `A lei dá ${percentualEmTexto(margemPct)}.`}
          >
            <CampoPercentual
              value={daLei ? margemPct : informado}
              aoMudar={irpjCsllPresumidoPct =>
                mudar({ irpjCsllPresumidoPct, ...seguirALei(form, 'irpjCsllPresumidoPct', false) })
              }
            />
          </CampoForm>
        )}
      </GradeDoFormulario>
      {calculado && !daLei && (
        <Botao
          variante="secundario"
          className="self-start"
          onClick={() => mudar(seguirALei(form, 'irpjCsllPresumidoPct', true))}
        >
          Usar o valor da lei
        </Botao>
      )}
    </SecaoDoFormulario>
  )
}

/**
 * Percentages for who covers absences, the additions to pay, the hours divisor and the monthly
 * cost of weapons per person. All of it goes straight to the shared draft through mudar.
 */
function SecaoDaCobertura({ form, mudar }: PropsDaSecao) {
  const { custoArmamento } = form
  // The spread keeps the other amount, since mudar would replace custoArmamento as a whole. From
  // naoLetal 1000 and armado 5000, the change { naoLetal: 1200 } gives 1200 and 5000; without the
  // spread, armado would be lost.
  const mudarArmamento = (mudanca: object) => mudar({ custoArmamento: { ...custoArmamento, ...mudanca } })
  // The divisor comes from a text input: "220" is stored as 220, while an emptied field gives
  // Number('') = 0 and is stored as null. A null is shown as an empty field again. The weapon
  // amounts are in cents.
  return (
    <SecaoDoFormulario
      id="cobertura"
      titulo="Cobertura e adicionais"
      descricao="Quem cobre as férias e as faltas, e o que a função recebe a mais."
    >
      <GradeDoFormulario>
        <CampoForm label="Cobertura de férias">
          <CampoPercentual value={form.coberturaFeriasPct} aoMudar={pct => mudar({ coberturaFeriasPct: pct })} />
        </CampoForm>
        <CampoForm label="Cobertura de faltas">
          <CampoPercentual
            value={form.coberturaAbsenteismoPct}
            aoMudar={pct => mudar({ coberturaAbsenteismoPct: pct })}
          />
        </CampoForm>
        <CampoForm label="Cobertura de treinamentos">
          <CampoPercentual
            value={form.coberturaTreinamentoPct}
            aoMudar={pct => mudar({ coberturaTreinamentoPct: pct })}
          />
        </CampoForm>
        <LinhaDeMarcar
          className={CAMPO_INTEIRO}
          checked={form.reposicaoNoModoPessoas}
          aoMudar={reposicaoNoModoPessoas => mudar({ reposicaoNoModoPessoas })}
          detalhe="Nos postos em que se escreve o número de pessoas."
        >
          Somar a reposição ao preço
        </LinhaDeMarcar>
        <CampoForm label="Periculosidade">
          <CampoPercentual value={form.periculosidadePct} aoMudar={pct => mudar({ periculosidadePct: pct })} />
        </CampoForm>
        <CampoForm label="Reflexo no descanso semanal">
          <CampoPercentual value={form.reflexoDsrPct} aoMudar={pct => mudar({ reflexoDsrPct: pct })} />
        </CampoForm>
        <CampoForm label={ROTULO_DO_DIVISOR} hint="O da convenção, em horas por mês.">
          <CampoTexto
            type="number"
            min={100}
            max={300}
            value={form.divisor12x36 || ''}
            aoMudar={divisor => mudar({ divisor12x36: Number(divisor) || null })}
          />
        </CampoForm>
        <CampoForm label="Armamento não letal" hint="Por pessoa e mês.">
          <CampoDinheiro valueCents={custoArmamento.naoLetal} aoMudar={naoLetal => mudarArmamento({ naoLetal })} />
        </CampoForm>
        <CampoForm label="Armamento" hint="Por pessoa e mês.">
          <CampoDinheiro valueCents={custoArmamento.armado} aoMudar={armado => mudarArmamento({ armado })} />
        </CampoForm>
      </GradeDoFormulario>
    </SecaoDoFormulario>
  )
}

/** Como a empresa forma o preço; o que já foi enviado não muda. */
export function JanelaDosParametros({ aoFechar }: { aoFechar: () => void }) {
  // Aberta antes de eles chegarem, mostraria os de fábrica, e salvar os poria sobre os da empresa.
  const parametros = useParametrosDP()
  const { carregadoDoBanco, erro } = parametros
  // Starts true when the parameters are already loaded, so in that case the form appears on the
  // first render.
  const [chegaram, setChegaram] = useState(carregadoDoBanco)
  // Setting state during render makes React render again at once, and the condition stops it from
  // looping. It only ever goes to true: if a later reload turned carregadoDoBanco false, the form
  // would stay mounted and what was typed would survive.
  if (carregadoDoBanco && !chegaram) setChegaram(true)
  if (chegaram) return <ParametrosAbertos parametros={parametros} aoFechar={aoFechar} />
  // Until the parameters arrive nothing is shown, unless reading them failed; then a window offers
  // the error and a new attempt. If that attempt succeeds, the latch above turns true and the form
  // takes its place.
  return (
    erro && (
      <Janela open title="Parâmetros comerciais" aoFechar={aoFechar}>
        <ErroComTentar mensagem={erro} />
      </Janela>
    )
  )
}

interface PropsDosAbertos {
  /** Já lidos: pedidos de novo aqui, começariam pelos de fábrica. */
  parametros: ParametrosDaTela
  aoFechar: () => void
}

/**
 * Mounted only after the first load, which is what makes it right to take the initial values here
 * just once.
 */
function ParametrosAbertos({ parametros: { config, carregadoDoBanco }, aoFechar }: PropsDosAbertos) {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao()
  // Keeps the parameters as they were at mounting. useState ignores later values of its argument,
  // so a refresh of config does not shift the base that the edits are compared with.
  const [guardados] = useState(config.comercial)
  const rascunho = useRascunho(() => abrirParametros(guardados))
  // salvo is the draft's reference copy and goes along when saving, under the name aoAbrir.
  const { form, salvo: aoAbrir } = rascunho
  // Merges into the latest draft, not the one from this render, so two changes in a row do not
  // undo each other.
  const secao: PropsDaSecao = { form, mudar: mudanca => rascunho.mudar(atual => ({ ...atual, ...mudanca })) }
  // Derived from the form on every render, so the total of the charges follows the regime as soon
  // as it is chosen, before anything is saved.
  const situacao = { simplesNacional: regimeDoPreco(form) === 'simples' }

  async function salvar() {
    // carregado is the current loading state from the hook, not the latch that opened this form.
    // guardados is the raw configuration, whereas aoAbrir and form are both in the form's shape.
    const pedido = { guardados, carregado: carregadoDoBanco, aoAbrir, form }
    // Closes only when gravar reports success. After a failure the window stays open with
    // everything that was typed.
    if (await gravar(() => salvarParametrosComerciais(pedido), 'salvar os parâmetros')) aoFechar()
  }

  // Saving is disabled without a signed-in actor or without the 'editar' permission, though the
  // fields can still be looked through. The description of the charges is recalculated from the
  // draft, so it changes while the user types.
  return (
    <FormularioEmJanela
      titulo="Parâmetros comerciais"
      tipo="Valem para as propostas novas. O que já foi enviado não muda."
      alterada={rascunho.alterado}
      aoFechar={aoFechar}
      secoes={SECOES}
      principal={{
        rotulo: 'Salvar parâmetros',
        gravando,
        disabled: !ator || !atorPode(ator, 'editar'),
        aoClicar: salvar,
      }}
    >
      <SecaoDosTributos {...secao} />
      <SecaoDoFormulario
        id="encargos"
        titulo="Encargos sociais"
        descricao={`Somam ${percentualEmTexto(totalDosEncargos(form.encargos, situacao))} da remuneração.`}
      >
        <CamposDosEncargos
          encargos={form.encargos}
          situacao={situacao}
          aoMudar={encargos => secao.mudar({ encargos })}
        />
      </SecaoDoFormulario>
      <SecaoDoFormulario
        id="insumos"
        titulo="Insumos e benefícios"
        descricao="Os que se pagam por dia seguem os dias da escala de cada posto."
      >
        <CamposDosInsumos semDias insumos={form.insumos} mudar={insumos => secao.mudar({ insumos })} />
      </SecaoDoFormulario>
      <SecaoDaCobertura {...secao} />
      <SecaoDoFormulario
        id="margem"
        titulo="Administração e lucro"
        descricao="O que se soma ao custo, antes dos tributos."
      >
        <CamposDaCascata cascata={form.cascata} taxaUnicaPct={form.taxaUnicaPct} mudar={secao.mudar} />
      </SecaoDoFormulario>
    </FormularioEmJanela>
  )
}
