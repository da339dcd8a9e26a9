/*
 * Runs the window where an instrument is created, edited, deleted or restored. A single draft,
 * seeded from the stored instrument, feeds the sections, and they change it through trocar. Saving
 * checks the errors first, then asks from when the change holds if the edit alters what companies
 * followed, and finally writes and closes. Deleting and restoring ignore the draft: they act on
 * the stored instrument after asking for the date.
 */
import { SEMPRE } from '@nuvem/comum/anteriores'
import { montarDia } from '@/data/calendario/dias'
import { competenciaPorExtenso } from '@/data/calendario/textos'
import { comInicialMaiuscula, primeiroNome } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { BotaoAdicionar } from '@/data/ui/formulario/linhas'
import { CAMPO_INTEIRO, GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { pedirDesdeQuando } from '@/data/ui/janelas/pedirDesdeQuando'
import { Botao } from '@/data/ui/pagina/Botao'
import { CampoDeCategoria } from '../../cargos/CampoDeCategoria'
import { type Instrumento, ROTULOS_DA_SITUACAO_DO_INSTRUMENTO, type Sindicato } from '../../instrumentos'
import { CampoDeEscolha } from '../pecas'
import type { TelaDosSindicatos } from '../useTelaDosSindicatos'
import { CartaoDaVersao } from './CartaoDaVersao'
import { EmpresasDoInstrumento } from './EmpresasDoInstrumento'
import {
  errosDoInstrumento,
  type InstrumentoEditado,
  instrumentoEmEdicao,
  instrumentoParaGravar,
  ROTULOS_DOS_TIPOS,
  versaoSeguinte,
} from './edicao'
import { apagarInstrumento, gravarInstrumento, oQueValiaAoApagar, restaurarInstrumento } from './gravarInstrumento'
import { MUDA_QUEM_SEGUE, oQueSeguiam } from './quemSegue'

/**
 * The ids have to match those given to the SecaoDoFormulario blocks, including 'empresas', which
 * is set inside EmpresasDoInstrumento.
 */
const SECOES = [
  { id: 'dados', titulo: 'Identificação' },
  { id: 'empresas', titulo: 'Empresas' },
  { id: 'versoes', titulo: 'Versões' },
]

/**
 * Ids run from '1' to '12' as text, matching dataBaseMes.toString(). The year serves just to form
 * a valid day: for i = 2 the id is '3', the day is cut to '2000-03', and the first word of its
 * spelled-out form is kept with a capital.
 */
const MESES = Array.from({ length: 12 }, (_, i) => ({
  id: String(i + 1),
  nome: comInicialMaiuscula(primeiroNome(competenciaPorExtenso(montarDia(2000, i + 1, 1).slice(0, 7)))),
}))

interface PropsDosDados {
  form: InstrumentoEditado
  erros: ErrosPorCampo
  sindicatos: readonly Sindicato[]
  trocar: (campos: Partial<InstrumentoEditado>) => void
}

function Identificacao({ form, erros, sindicatos, trocar }: PropsDosDados) {
  // Keeps the chosen union in the options even if its type no longer matches, so that the select
  // can still show the stored value.
  const doTipo = (tipo: Sindicato['tipo'], escolhido: string | null) =>
    sindicatos.filter(um => um.tipo === tipo || um.id === escolhido)
  // Empty choices are stored differently per field. The employees' union keeps the empty string,
  // which errosDoInstrumento reports as missing; the employers' union becomes null; for the month,
  // Number('') is 0 and falls to null, while '3' becomes 3.
  return (
    <GradeDoFormulario>
      <CampoForm label="Nome" required error={erros.nome} className={CAMPO_INTEIRO}>
        <CampoTexto value={form.nome} aoMudar={nome => trocar({ nome })} />
      </CampoForm>
      <CampoDeEscolha
        label="Tipo"
        valor={form.tipo}
        opcoes={ROTULOS_DOS_TIPOS}
        aoMudar={tipo => trocar({ tipo: tipo as Instrumento['tipo'] })}
      />
      <CampoDeCategoria
        label="Categoria"
        required
        error={erros.categoria}
        value={form.categoria}
        aoMudar={categoria => trocar({ categoria })}
      />
      <CampoDeEscolha
        longa
        label="Sindicato dos empregados"
        required
        error={erros.sindicatoLaboralId}
        nenhuma="Escolha…"
        semOpcoes="Nenhum sindicato ainda: cadastre o primeiro na aba Sindicatos."
        valor={form.sindicatoLaboralId}
        opcoes={doTipo('laboral', form.sindicatoLaboralId)}
        aoMudar={sindicatoLaboralId => trocar({ sindicatoLaboralId })}
      />
      <CampoDeEscolha
        longa
        label="Sindicato patronal"
        nenhuma="Nenhum"
        valor={form.sindicatoPatronalId}
        opcoes={doTipo('patronal', form.sindicatoPatronalId)}
        aoMudar={id => trocar({ sindicatoPatronalId: id || null })}
      />
      <CampoDeEscolha
        label="Mês da data-base"
        nenhuma="Não informado"
        valor={form.dataBaseMes?.toString()}
        opcoes={MESES}
        aoMudar={mes => trocar({ dataBaseMes: Number(mes) || null })}
      />
      <CampoForm label="Registro no Mediador">
        <CampoTexto value={form.registroMediador ?? ''} aoMudar={registroMediador => trocar({ registroMediador })} />
      </CampoForm>
    </GradeDoFormulario>
  )
}

interface Props {
  tela: TelaDosSindicatos
  /**
   * Null means a new instrument: the draft starts from defaults, and there is nothing to delete or
   * restore.
   */
  guardado: Instrumento | null
  aoFechar: () => void
}

export function FormularioDoInstrumento({ tela, guardado, aoFechar }: Props) {
  const { form, mudar } = useRascunho(() => instrumentoEmEdicao(guardado))
  const { gravar, gravando } = useGravacao()
  const { editar } = tela.pode
  const { versoes } = form
  // Merges into the draft of the current render. Fields that must change together belong in one
  // call, since a second call in the same event would start from the same old form.
  const trocar = (campos: Partial<InstrumentoEditado>) => mudar({ ...form, ...campos })

  // Checked against the draft and the listed companies; the result is handed to the sections,
  // which look up their own message by key.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoInstrumento(form, tela.empresas))

  // The window closes only after gravar resolves to a truthy value, so a failed or abandoned save
  // leaves the draft on screen.
  async function salvar() {
    if (cobrarErros()) return
    // The question about the date sits inside the function given to gravar, so asking and writing
    // form one operation.
    const fazer = async () => {
      // Compares the stored instrument with the draft as it would be saved, not as typed, so a
      // list that the type discards does not count as a change. A new instrument had no followers,
      // hence the empty text.
      const valia = guardado
        ? oQueSeguiam(guardado, instrumentoParaGravar(form, guardado.id), tela.regua.instrumentos)
        : ''
      // An empty valia means there is no earlier situation to preserve, so the question is skipped
      // and SEMPRE is used.
      const valeDesde = valia ? await pedirDesdeQuando({ ...MUDA_QUEM_SEGUE, valia }) : SEMPRE
      // A falsy date ends here with nothing written, which also requires SEMPRE to be truthy.
      return valeDesde && gravarInstrumento(form, guardado, tela.empresas, valeDesde)
    }
    if (await gravar(fazer, 'gravar a convenção')) aoFechar()
  }
  // Receives the instrument as a parameter because guardado may be null, and the footer calls this
  // where it is known to exist. Edits pending in the draft are not saved along with the deletion.
  async function apagar(instrumento: Instrumento) {
    const valeDesde = await pedirDesdeQuando({
      titulo: 'Apagar esta convenção?',
      tom: 'perigo',
      mensagem: `Quem segue "${instrumento.nome}" passa a cair na próxima regra (ou fica sem convenção) — a régua diz o porquê de cada um.`,
      confirmar: 'Apagar',
      cancelar: 'Manter',
      mudou: 'Deixou de valer a partir de',
      sempre: 'Nunca valeu (foi um engano)',
      valia: oQueValiaAoApagar(instrumento, tela.pessoas),
    })
    // The date was asked before gravar this time, so giving up on the question means no write is
    // started and the window stays open.
    if (valeDesde && (await gravar(() => apagarInstrumento(instrumento, valeDesde), 'apagar'))) aoFechar()
  }
  // Mirrors apagar. What held until now is the deleted state itself, so its label is what the
  // question shows as the previous value.
  async function restaurar(instrumento: Instrumento) {
    const valeDesde = await pedirDesdeQuando({
      titulo: 'Restaurar esta convenção?',
      mensagem: `Quem seguia "${instrumento.nome}" volta a segui-la.`,
      confirmar: 'Restaurar',
      mudou: 'Volta a valer a partir de',
      sempre: 'Nunca deixou de valer (foi um engano)',
      valia: ROTULOS_DA_SITUACAO_DO_INSTRUMENTO.apagada,
    })
    if (valeDesde && (await gravar(() => restaurarInstrumento(instrumento, valeDesde), 'restaurar'))) aoFechar()
  }

  // With edit permission the footer offers delete or restore according to apagada, and nothing for
  // a new instrument. Without it, a close button takes that place.
  const rodape = editar ? (
    guardado && (
      <Botao
        variante="fantasma"
        disabled={gravando}
        onClick={() => (guardado.apagada ? restaurar(guardado) : apagar(guardado))}
      >
        {guardado.apagada ? 'Restaurar' : 'Apagar'}
      </Botao>
    )
  ) : (
    <BotaoCancelar>Fechar</BotaoCancelar>
  )
  // Two things enforce read-only mode: principal becomes false, so there is no save action, and
  // the disabled fieldset blocks the form controls inside it. The footer is passed as a prop
  // outside that fieldset, so its close button keeps working. Versions are replaced by position
  // but keyed by id, which keeps the remaining cards' identity when one is removed.
  return (
    <FormularioEmJanela
      aoFechar={aoFechar}
      salvando={gravando}
      tipo={guardado && ROTULOS_DOS_TIPOS[guardado.tipo]}
      titulo={guardado?.nome ?? 'Nova convenção'}
      secoes={SECOES}
      rodape={rodape}
      principal={editar && { rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <fieldset disabled={!editar} className="flex min-w-0 flex-col gap-8">
        <SecaoDoFormulario id="dados" titulo="Identificação">
          <Identificacao form={form} erros={erros} sindicatos={tela.regua.sindicatos} trocar={trocar} />
        </SecaoDoFormulario>
        <EmpresasDoInstrumento
          form={form}
          erros={erros}
          instrumentoId={guardado?.id ?? ''}
          empresas={tela.empresas}
          trocar={trocar}
        />
        <SecaoDoFormulario
          id="versoes"
          titulo="Versões"
          descricao="Uma para cada período negociado, de até dois anos. Só a ativa conta, e só nos temas que traz."
        >
          {versoes.map((versao, i) => (
            <CartaoDaVersao
              key={versao.id}
              tela={tela}
              versao={versao}
              erro={erros[`versao:${versao.id}`]}
              deAcordo={form.tipo === 'ACT'}
              aoMudar={nova => trocar({ versoes: versoes.with(i, nova) })}
              aoRemover={() => trocar({ versoes: versoes.toSpliced(i, 1) })}
            />
          ))}
          {editar && (
            <BotaoAdicionar onClick={() => trocar({ versoes: [...versoes, versaoSeguinte(versoes, tela.hoje)] })}>
              Adicionar versão
            </BotaoAdicionar>
          )}
        </SecaoDoFormulario>
      </fieldset>
    </FormularioEmJanela>
  )
}
