/*
 * Registers a step in the ending of a contract: giving notice, confirming the end, or going back
 * on it. The allowed steps follow from the newest record, and a single window adapts its fields,
 * preview and saved data to the step it was opened with. Confirming also gathers the posts that
 * close with the contract, so it depends on that reading before saving. The window works alone,
 * writing the record itself, or inside the contract form, which then takes over the writing so
 * that both changes are stored together.
 */
import { useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import { TUDO_LIDO } from '@/data/leituras/estado'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Janela } from '@/data/ui/janelas/Janela'
import { useAuth } from '@/sessao/contexto'
import type { Contrato } from '../../tipos'
import {
  contratoSeVoltarAtras,
  doMaisNovo,
  type EncerramentoDeContrato,
  motivosDeEncerramento,
  ultimoDiaSeConfirmar,
} from '../contratoSituacao'
import { FaltaCobrar } from '../FaltaCobrar'
import { registroDoEncerramento } from '../registroDoEncerramento'
import { PostosQueFecham, usePostosQueFecham } from './PostosQueFecham'

type Tipo = EncerramentoDeContrato['tipo']

/**
 * Texts for each step: `rotulo` is both the window title and the button, `efeito` explains the
 * consequence before confirming, and `feito` is returned as the success message. The Record type
 * requires an entry for each kind of record.
 */
export const ATOS_DO_ENCERRAMENTO: Record<Tipo, { rotulo: string; efeito: string; feito: string }> = {
  notificado: {
    rotulo: 'Notificar encerramento',
    efeito: 'O contrato opera até a data de efeito. O faturamento só para quando o encerramento for confirmado.',
    feito: 'Encerramento notificado. O posto entrou na fila de recolhimento do Patrimônio.',
  },
  concluido: {
    rotulo: 'Confirmar encerramento',
    efeito: 'O contrato é faturado até a data de efeito notificada; sem ela, até hoje.',
    feito: 'Encerramento confirmado. O recolhimento continua pendente até você emitir o checklist.',
  },
  revertido: {
    rotulo: 'Voltar atrás',
    efeito: 'O contrato volta a valer pela situação e pela vigência dele.',
    feito: 'Voltou atrás — as duas linhas ficam no histórico.',
  },
}

/**
 * Steps allowed after each state. A notice can be confirmed or withdrawn, a confirmed end can only
 * be withdrawn, and after a withdrawal the cycle starts again with a new notice.
 */
const DEPOIS_DE: Record<Tipo, Tipo[]> = {
  notificado: ['concluido', 'revertido'],
  concluido: ['revertido'],
  revertido: ['notificado'],
}

/**
 * A contract with no records is treated like one that was withdrawn, so the only step offered is
 * 'notificado'. If the first entry from doMaisNovo is 'concluido', the answer is just 'revertido'.
 */
export const atosPossiveis = (registros: readonly EncerramentoDeContrato[]): Tipo[] =>
  DEPOIS_DE[doMaisNovo(registros)[0]?.tipo ?? 'revertido']

/**
 * Anything thrown that is not an Error, or an Error with an empty message, ends up as 'falha', so
 * the sentence is never cut short.
 */
const frase = (erro: unknown) => `Não consegui registrar: ${(erro instanceof Error && erro.message) || 'falha'}`

interface Props {
  contrato: Contrato
  /** Os deste contrato. */
  encerramentos: readonly EncerramentoDeContrato[]
  tipo: Tipo
  aoFechar: () => void
  /** Do formulário do contrato, que já diz o último dia: o que lá se mudou guarda-se com o registro, ou nada se guarda. */
  noFormulario?: {
    /** O contrato guardado; nulo no que se cria. */
    era: Contrato | null
    /**
     * Takes the record as a batch item so the form can store it along with its own changes in one
     * go. A rejected promise counts as a failed save.
     */
    gravar: (registro: ItemDoLote) => Promise<unknown>
    /**
     * Runs in place of `aoFechar` after a successful save; cancelling the window still goes
     * through `aoFechar`.
     */
    aoGravar: () => void
  }
}

/** Voltando atrás no fim dele, o contrato também deixa de estar marcado como encerrado. */
const gravarNaFicha = (era: Contrato, fica: Pick<Contrato, 'status' | 'vigenciaFim'>, registro: ItemDoLote) =>
  era.status === fica.status && (era.vigenciaFim ?? '') === (fica.vigenciaFim ?? '')
    ? gravarEmLote([registro])
    : gravarEdicao('contratos', era.id, { status: era.status, vigenciaFim: era.vigenciaFim ?? '' }, fica, {
        junto: [registro],
      })

export function JanelaDoEncerramento({ contrato, encerramentos, tipo, aoFechar, noFormulario }: Props) {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao({ frase })
  // Starts on the first reason in the list, so the required field is never blank. Motive and date
  // are sent only for a notice.
  const [motivo, setMotivo] = useState<EncerramentoDeContrato['motivo']>(motivosDeEncerramento[0].id)
  const [dataEfeito, setDataEfeito] = useState('')
  const { rotulo, efeito, feito } = ATOS_DO_ENCERRAMENTO[tipo]
  const confirma = tipo === 'concluido'
  // Only going back can alter these two fields; for the other steps they are the contract's own
  // values, so the preview and the write see no change in them.
  const { status, vigenciaFim } = tipo === 'revertido' ? contratoSeVoltarAtras(contrato, encerramentos) : contrato
  // Inside the form, the end date being edited is handed over as well; outside it the second
  // argument is undefined and the closings alone are given. The result is the effective date
  // shown, previewed and stored on confirmation.
  const fim = ultimoDiaSeConfirmar(encerramentos, noFormulario && vigenciaFim)
  const fecham = usePostosQueFecham(contrato, fim)
  // Keeps the ids of ticked posts only; flatMap drops the unticked ones because an empty array
  // adds nothing.
  const postosQueFecham = fecham.postos.flatMap(({ id, marcado }) => (marcado ? id : []))

  // The posts reading is passed only when confirming, since the record then carries
  // postosQueFecham and an unfinished reading would give an incomplete list. The other steps pass
  // TUDO_LIDO and do not depend on it.
  const registrar = useDepoisDeLer(confirma ? fecham.leitura : TUDO_LIDO, async () => {
    // Spreading false adds no keys, so each kind of record holds only its own fields. An untouched
    // date is stored as null on a notice, while a confirmation stores the computed `fim`.
    const ato = {
      tipo,
      ...(tipo === 'notificado' && { motivo, dataEfeito: dataEfeito || null }),
      ...(confirma && { dataEfeito: fim, postosQueFecham }),
    }
    // Inside the form the record is built against the stored contract, not the one being edited;
    // that is null when the contract is still being created.
    const registro = registroDoEncerramento(contrato, ato, ator, noFormulario ? noFormulario.era : contrato)
    // On its own, the window writes just the record if status and end date are unchanged, with a
    // missing date counting as equal to an empty one. Otherwise the contract edit and the record
    // are sent together, so the history does not say one thing and the contract another.
    await (noFormulario ? noFormulario.gravar(registro) : gravarNaFicha(contrato, { status, vigenciaFim }, registro))
    return feito
  })

  return (
    <Janela
      open
      title={rotulo}
      subtitulo={contrato.numero}
      aoFechar={aoFechar}
      principal={{
        rotulo,
        gravando,
        // The closing callback runs only after a successful save. On failure the window stays open
        // with its choices, and the error is worded by `frase`.
        aoClicar: async () => (await gravar(registrar)) && (noFormulario?.aoGravar ?? aoFechar)(),
      }}
    >
      {tipo === 'notificado' && (
        <GradeDoFormulario className="mb-4">
          <CampoForm label="Motivo" required>
            <Selecao value={motivo} aoEscolher={setMotivo} opcoes={motivosDeEncerramento} />
          </CampoForm>
          <CampoForm label="Data de efeito" hint="O último dia de serviço.">
            <CampoData value={dataEfeito} aoMudar={setDataEfeito} />
          </CampoForm>
        </GradeDoFormulario>
      )}
      {confirma && <PostosQueFecham {...fecham} />}
      <FaltaCobrar
        antes={contrato}
        depois={{ ...contrato, status, vigenciaFim }}
        encerramentos={encerramentos}
        fim={{ contratoId: contrato.id, quando: agoraEmISO(), tipo, ...(confirma && { dataEfeito: fim }) }}
        className="mb-4"
      />
      <NotaDoFormulario>
        {confirma && noFormulario ? `O contrato é faturado até ${diaBr(fim)}.` : efeito}
        {tipo === 'revertido' && vigenciaFim && ` A vigência acaba em ${diaBr(vigenciaFim)}.`}
        {tipo === 'revertido' &&
          !!doMaisNovo(encerramentos)[0]?.postosQueFecham?.length &&
          ' Os postos que fecharam com ele ficam como se nunca tivessem fechado.'}
      </NotaDoFormulario>
    </Janela>
  )
}
