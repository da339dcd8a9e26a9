/*
 * Renders the editable card for one version of an instrument: its period, situation, salary
 * adjustment, linked policy and table, notes, extras and guarantees, plus its scope when it is an
 * agreement. The card keeps no state of its own. A change builds a new copy of the version and
 * hands it to aoMudar, and the parent sends the result back as props. Fields of the version itself
 * are spread in place, while whatever lives under clausulas passes through trocar, which keeps the
 * sibling clauses.
 */
import type { ReactNode } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover, CartaoDeLinha } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, LARGURA_ESTREITA, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import type { AdicionaisDaVersao, Clausulas, FeriadoNo12x36, VersaoDoInstrumento } from '../../instrumentos'
import { alertaDoAdicional } from '../../regua/adicionais'
import { ROTULOS_DOS_ADICIONAIS, ROTULOS_DOS_TEMAS, resumoDosTemas } from '../../regua/temas'
import { bibliotecaDasEmpresas } from '../cadastros'
import { CampoDeEscolha, CampoDeNumero } from '../pecas'
import type { TelaDosSindicatos } from '../useTelaDosSindicatos'
import { AbrangenciaDaVersao } from './AbrangenciaDaVersao'
import { Estabilidades } from './Estabilidades'

const SITUACOES = { rascunho: 'Rascunho', ativa: 'Ativa' }
/**
 * The keys are text because the choice field works with strings: the stored boolean goes in
 * through toString() and comes back by comparison with 'true'.
 */
const HORAS_NOTURNAS = { true: 'Sim (52 min 30 s)', false: 'Não (60 minutos)' }
/**
 * With satisfies, a FeriadoNo12x36 value left without a label fails to compile, as does a key that
 * is not one of its values.
 */
const FERIADOS = {
  'como-dia-comum': 'Extra de dia comum',
  'como-feriado': 'Extra de feriado',
} satisfies Record<FeriadoNo12x36, string>
/**
 * Besides giving the unit shown in the label, these keys are the type that numero accepts, so a
 * new numeric extra needs its unit here first.
 */
const UNIDADES = {
  noturnoPercentual: '%',
  horaExtraComumPct: '%',
  horaExtraDomingoFeriadoPct: '%',
  divisor12x36: 'horas',
} as const
const NAO_TRATA = 'Não trata'

/**
 * The start date goes into the visible name so that entries sharing a name but starting on
 * different days can be told apart in the list.
 */
const comInicio = ({ id, nome, vigenteDe }: { id: string; nome: string; vigenteDe: string }) => ({
  id,
  nome: `${nome} (${diaBr(vigenteDe)})`,
})

/**
 * A version with no extras arrives here as {}, and the first edit creates the object. Handlers
 * spread the current extras before the changed one, because trocar replaces adicionais as a whole
 * and would otherwise lose the rest.
 */
function Adicionais({
  adicionais,
  aoMudar,
}: {
  adicionais: AdicionaisDaVersao
  aoMudar: (adicionais: AdicionaisDaVersao) => void
}) {
  // Called as a plain function, not used as a component: a component declared inside the render
  // would be a new type on each pass, and React would remount the input and lose focus while
  // typing.
  const numero = (campo: keyof typeof UNIDADES) => (
    <CampoDeNumero
      label={`${ROTULOS_DOS_ADICIONAIS[campo]} (${UNIDADES[campo]})`}
      valor={adicionais[campo]}
      alerta={alertaDoAdicional(campo, adicionais[campo])}
      aoMudar={valor => aoMudar({ ...adicionais, [campo]: valor })}
    />
  )
  // The reduced night hour has three states. An absent or null value selects NAO_TRATA; on change,
  // 'false' is a non-empty string and therefore truthy, so it reaches the comparison and becomes
  // false, while an empty choice becomes null.
  return (
    <SubsecaoDoFormulario
      titulo="Adicionais"
      descricao="Em branco, vale a tabela da biblioteca; sem ela, Parâmetros DP."
    >
      <GradeDoFormulario>
        {numero('noturnoPercentual')}
        <CampoDeEscolha
          label={ROTULOS_DOS_ADICIONAIS.horaNoturnaReduzida}
          nenhuma={NAO_TRATA}
          valor={adicionais.horaNoturnaReduzida?.toString()}
          opcoes={HORAS_NOTURNAS}
          aoMudar={valor => aoMudar({ ...adicionais, horaNoturnaReduzida: valor ? valor === 'true' : null })}
        />
        {numero('horaExtraComumPct')}
        {numero('horaExtraDomingoFeriadoPct')}
        {numero('divisor12x36')}
        <CampoDeEscolha
          label={ROTULOS_DOS_ADICIONAIS.feriado12x36}
          nenhuma={NAO_TRATA}
          valor={adicionais.feriado12x36}
          opcoes={FERIADOS}
          aoMudar={valor => aoMudar({ ...adicionais, feriado12x36: (valor as FeriadoNo12x36) || null })}
        />
      </GradeDoFormulario>
    </SubsecaoDoFormulario>
  )
}

interface Props {
  tela: TelaDosSindicatos
  versao: VersaoDoInstrumento
  /**
   * Decides whether the scope section appears; the form passes true for type ACT.
   */
  deAcordo: boolean
  /**
   * Carries the joined messages about this version's period, shown under the end date even when
   * they concern the start.
   */
  erro?: ReactNode
  aoMudar: (versao: VersaoDoInstrumento) => void
  aoRemover: () => void
}

export function CartaoDaVersao({ tela, versao, deAcordo, erro, aoMudar, aoRemover }: Props) {
  // Lets a version without clauses render with empty fields; the first call to trocar then creates
  // the object.
  const { clausulas = {} } = versao
  const { editar } = tela.pode
  // Looked up in the full list, because the table already chosen may be absent from
  // bibliotecaDasEmpresas, and the select would then have no option for the stored id.
  const jaEscolhida = tela.convencoes.filter(({ id }) => id === clausulas.bibliotecaConvencaoId)
  // The Set removes repeats by reference, so the chosen table appears once provided both sources
  // hand over the same object.
  const tabelas = new Set([...bibliotecaDasEmpresas(tela), ...jaEscolhida])
  // The merge is shallow: with a reajuste and observacoes stored, trocar({ reajuste: null })
  // clears the first and keeps the second, but a nested object is replaced entirely. An adjustment
  // of 0 is kept as { percentual: 0 }; a null number clears the clause.
  const trocar = (novas: Clausulas) => aoMudar({ ...versao, clausulas: { ...clausulas, ...novas } })
  // Notes are split on line breaks without dropping blanks: "a" followed by Enter gives ['a', ''],
  // which joins back to the same text. Filtering here would swallow the new line as it is typed,
  // so blank notes are removed in instrumentoParaGravar.
  return (
    <CartaoDeLinha
      titulo={`Versão de ${diaBr(versao.vigenteDe) || '—'}`}
      resumo={resumoDosTemas(clausulas).join(' · ') || 'Sem cláusulas'}
      acoes={editar && <BotaoRemover rotulo="Remover versão" onClick={aoRemover} />}
    >
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Início">
          <CampoData value={versao.vigenteDe} aoMudar={vigenteDe => aoMudar({ ...versao, vigenteDe })} />
        </CampoForm>
        <CampoForm label="Fim" error={erro}>
          <CampoData value={versao.vigenteAte} aoMudar={vigenteAte => aoMudar({ ...versao, vigenteAte })} />
        </CampoForm>
        <CampoDeEscolha
          label="Situação"
          valor={versao.situacao}
          opcoes={SITUACOES}
          aoMudar={situacao => aoMudar({ ...versao, situacao: situacao as VersaoDoInstrumento['situacao'] })}
        />
        <CampoDeNumero
          label="Reajuste salarial (%)"
          valor={clausulas.reajuste?.percentual}
          aoMudar={percentual => trocar({ reajuste: percentual === null ? null : { percentual } })}
        />
      </GradeDoFormulario>
      <GradeDoFormulario>
        <CampoDeEscolha
          longa
          label={ROTULOS_DOS_TEMAS.beneficioPoliticaId}
          nenhuma={NAO_TRATA}
          valor={clausulas.beneficioPoliticaId}
          opcoes={(tela.config.politicasBeneficio ?? []).map(comInicio)}
          aoMudar={id => trocar({ beneficioPoliticaId: id || null })}
        />
        <CampoDeEscolha
          longa
          label={ROTULOS_DOS_TEMAS.bibliotecaConvencaoId}
          nenhuma={NAO_TRATA}
          valor={clausulas.bibliotecaConvencaoId}
          opcoes={[...tabelas].map(comInicio)}
          aoMudar={id => trocar({ bibliotecaConvencaoId: id || null })}
        />
      </GradeDoFormulario>
      <CampoForm label="Observações" hint="Uma por linha.">
        <CaixaDeTexto
          rows={2}
          value={clausulas.observacoes?.join('\n') ?? ''}
          aoMudar={observacoes => trocar({ observacoes: observacoes.split('\n') })}
        />
      </CampoForm>
      <Adicionais adicionais={clausulas.adicionais ?? {}} aoMudar={adicionais => trocar({ adicionais })} />
      <Estabilidades
        garantias={clausulas.estabilidades ?? []}
        podeEditar={editar}
        aoMudar={estabilidades => trocar({ estabilidades })}
      />
      {deAcordo && (
        <AbrangenciaDaVersao
          tela={tela}
          abrangencia={versao.abrangencia}
          aoMudar={abrangencia => aoMudar({ ...versao, abrangencia })}
        />
      )}
    </CartaoDeLinha>
  )
}
