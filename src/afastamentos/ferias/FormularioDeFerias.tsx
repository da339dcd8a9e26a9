/*
 * Takes a request for holidays, checks it while it is being typed, and adds it to ferias as a new
 * record. The chosen first day picks the work year with a balance; that year and the request go
 * through conferenciaDasFerias, whose result feeds the error marks, the end and payment dates on
 * screen, and the record built by montarFerias. A start the law forbids can be released with a
 * written reason, which is kept inside the request. From the moment of writing until the save
 * settles, the person's holiday records are frozen, so the checks don't see the record being
 * saved.
 */
import { useState } from 'react'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { type Calendario, diasDeAvisoDeFerias } from '@/data/calendario/feriados'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { addItem } from '@/data/gravacao/itens'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useEsperaDaRede } from '@/data/ui/formulario/useEsperaDaRede'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import type { PeriodoNormalizado } from '@/escalas/jornada/escalaZerada'
import { confirmarSeMesFechado } from '@/escalas/mesFechado/confirmarSeMesFechado'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { ParcelaJaPaga } from '../decimo/parcelaJaPaga'
import type { Ferias } from '../tipos'
import {
  type AquisitivoComSaldo,
  conferenciaDasFerias,
  inicioSugeridoDasFerias,
  montarFerias,
  type PedidoDeFerias,
  primeiroComSaldo,
  saldosParaLancar,
} from './lancamento'

interface PropsDoFormulario {
  funcionario: Funcionario
  registrosDaPessoa: readonly Ferias[]
  datasDeFalta: readonly Dia[]
  afastada: readonly PeriodoNormalizado[]
  parcelasDoDecimo: readonly ParcelaJaPaga[]
  hoje: Dia
  /** Os de `feriadosDeQuemSai`. */
  feriados: Calendario
  aoSalvar: () => void
  aoCancelar: () => void
}

/**
 * Drops whatever isn't a digit and keeps the first two, so the result stays between 0 and 99: "20
 * dias" gives 20, "120" gives 12 and an empty field gives 0.
 */
const numero = (texto: string): number => Number(texto.replace(/\D/g, '').slice(0, 2))

interface PropsDoAquisitivo extends AquisitivoComSaldo {
  inicio: Dia
  diasEmDobro: number
}

function Aquisitivo({ periodo, direito, faltas, saldo, inicio, diasEmDobro }: PropsDoAquisitivo) {
  // The last day of the period still counts as early: if it ends on 2026-03-14, a start on the
  // 14th warns and one on the 15th doesn't. An empty start is ruled out first, because '' sorts
  // before any date.
  const antesDaHora = inicio !== '' && inicio <= periodo.fimISO
  const limite = diaBr(periodo.concessivoAteISO)
  return (
    <Aviso gravidade={antesDaHora || diasEmDobro ? 'atencao' : 'info'}>
      Período aquisitivo de <b>{diaBr(periodo.inicioISO)}</b> a <b>{diaBr(periodo.fimISO)}</b>: saldo de{' '}
      {pluralizar(saldo, 'dia', 'dias')} de {direito}
      {faltas > 0 && ` (${pluralizar(faltas, 'falta', 'faltas')} no período)`}.{' '}
      {antesDaHora
        ? 'Antes de ele se completar, só férias coletivas (CLT, art. 140).'
        : diasEmDobro
          ? `O prazo de conceder é ${limite}: ${pluralizar(diasEmDobro, 'dia se paga', 'dias se pagam')} em dobro.`
          : `Conceder até ${limite}, para não pagar em dobro.`}
    </Aviso>
  )
}

/** Hoje, ou o dia de avisar das férias que começam quando o período se completar. */
function diaDeAvisar(aquisitivo: AquisitivoComSaldo | null, hoje: Dia): Dia {
  // The 1 stands for the day after the period ends, the earliest ordinary start. With 30 days of
  // notice and an end on 2026-03-14, holidays could start on 15 March and the notice day is 13
  // February; if that has gone by, today is used.
  const primeiro = aquisitivo ? somarDias(aquisitivo.periodo.fimISO, 1 - diasDeAvisoDeFerias) : hoje
  return primeiro > hoje ? primeiro : hoje
}

export function FormularioDeLancamentoDeFerias({
  funcionario,
  registrosDaPessoa,
  datasDeFalta,
  afastada,
  parcelasDoDecimo,
  hoje,
  feriados,
  aoSalvar,
  aoCancelar,
}: PropsDoFormulario) {
  const { gravar } = useGravacao({
    frase: erro => `Não consegui lançar as férias: ${motivoDoErro(erro)}.`,
  })
  const { user, profile } = useAuth()
  /** Os registros de quando se mandou gravar: a gravação que espera a rede já aparece entre os da pessoa. */
  const [enviadoCom, setEnviadoCom] = useState<readonly Ferias[]>()
  // The frozen list doubles as the saving flag, so the buttons lock and unlock together with it.
  const salvando = !!enviadoCom
  const espera = useEsperaDaRede(salvando)
  // Were the live list used during the save, the new holiday would be checked against itself,
  // taking days from its own balance.
  const registros = enviadoCom ?? registrosDaPessoa
  // The first day is a parameter because the work year that gets the days can change with it.
  const aquisitivoPara = (inicio: Dia) =>
    primeiroComSaldo(saldosParaLancar(funcionario, registros, hoje, datasDeFalta, inicio))
  // Runs once, when the form opens: later changes in the records don't overwrite what was typed.
  // With no work year found, or a balance of zero, the days start at 30.
  const [pedido, setPedido] = useState<PedidoDeFerias>(() => {
    const proximo = aquisitivoPara(hoje)
    return {
      inicio: inicioSugeridoDasFerias(diaDeAvisar(proximo, hoje), [feriados]),
      dias: proximo?.saldo || 30,
      abono: 0,
      adiantar13: false,
    }
  })
  // Looked up again on each render, so moving the first day can move the request to another work
  // year.
  const aquisitivo = aquisitivoPara(pedido.inicio)
  // Merges into the latest state rather than the rendered one, so two changes in a row don't undo
  // each other.
  const mudar = (parte: Partial<PedidoDeFerias>) => setPedido(atual => ({ ...atual, ...parte }))

  // Gets the frozen list while saving, unlike the prop of the same name.
  const conferencia = conferenciaDasFerias({
    ficha: funcionario,
    pedido,
    aquisitivo,
    registrosDaPessoa: registros,
    hoje,
    feriados,
    afastada,
    parcelasDoDecimo,
  })
  const { travaArt134, erros, fimISO, pagarAteISO, diasEmDobro, retroativo } = conferencia
  // A trava da lei é sempre o último dos erros, e a única que se pode liberar aqui.
  const erroDaLei = travaArt134 && !travaArt134.liberada ? erros.at(-1) : undefined
  const { erros: marcados, cobrarErros } = useErrosDoFormulario(() => conferencia.errosPorCampo)

  // Nothing is written here: the reason joins the request, the next render checks it again, and
  // the release reaches the database only if the form is submitted.
  async function liberar() {
    const motivo = await pedirTexto({
      titulo: 'Começar as férias neste dia mesmo assim?',
      mensagem: `A lei não deixa as férias começarem nos dois dias antes de feriado ou repouso: ${travaArt134?.motivo}.`,
      rotulo: 'Motivo',
      ajuda: 'Fica guardado no registro das férias.',
      minimo: 10,
      maximo: 500,
      confirmar: 'Liberar este dia',
    })
    // A cancelled question or a missing user leaves the block in place. The release belongs to one
    // date, which is why the field for the first day clears it on change; the name is added just
    // when the profile has one.
    if (motivo && user)
      mudar({
        liberacaoArt134: {
          motivo: motivo.trim(),
          porUid: user.uid,
          ...(profile?.nome && { porNome: profile.nome }),
          em: agoraEmISO(),
        },
      })
  }

  async function salvar() {
    // Without a work year there is nothing to charge the days to, so the save stops even if no
    // field is marked.
    if (cobrarErros() || !aquisitivo) return
    const lancar = async () => {
      // Only holidays that conferencia calls retroactive give their first and last days to the
      // closed-month check; for others the list is empty.
      const dias = retroativo ? [pedido.inicio, fimISO] : []
      // A refusal leaves before the records are frozen and before anything is written.
      if (!(await confirmarSeMesFechado(dias, funcionario, pedirConfirmacao))) return null
      // Set after the confirmation, so the form isn't locked while the question is open, and
      // before the write, whose record may show up in the list at once.
      setEnviadoCom(registros)
      await addItem('ferias', montarFerias({ funcionario, pedido, aquisitivo, conferencia }))
      return retroativo
        ? `Férias lançadas desde ${diaBr(pedido.inicio)}. Os dias saem da escala e deixam de contar como falta em instantes.`
        : `Férias lançadas. Pague até ${diaBr(pagarAteISO)} — a lei exige 2 dias de antecedência.`
    }
    if (await gravar(lancar)) aoSalvar()
    // Runs after success and failure alike; without it a failed save would leave the buttons
    // disabled and the list frozen.
    setEnviadoCom(undefined)
  }

  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={evento => {
        evento.preventDefault()
        void salvar()
      }}
    >
      {aquisitivo && <Aquisitivo {...aquisitivo} inicio={pedido.inicio} diasEmDobro={diasEmDobro} />}
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Primeiro dia" required error={marcados.inicio}>
          <CampoData value={pedido.inicio} aoMudar={inicio => mudar({ inicio, liberacaoArt134: undefined })} />
        </CampoForm>
        <CampoForm label="Dias de descanso" required error={marcados.dias} hint={fimISO && `até ${diaBr(fimISO)}`}>
          <CampoTexto inputMode="numeric" value={pedido.dias || ''} aoMudar={dias => mudar({ dias: numero(dias) })} />
        </CampoForm>
        <CampoForm label="Dias vendidos" error={marcados.abono} hint="abono pecuniário">
          <CampoTexto
            inputMode="numeric"
            placeholder="0"
            value={pedido.abono || ''}
            aoMudar={abono => mudar({ abono: numero(abono) })}
          />
        </CampoForm>
        <CampoForm label="Ciência do aviso" hint="se já assinou">
          <CampoData value={pedido.comunicadoEm} aoMudar={comunicadoEm => mudar({ comunicadoEm })} />
        </CampoForm>
      </GradeDoFormulario>
      <GrupoForm label="13º salário" error={marcados.adiantar13}>
        <LinhaDeMarcar checked={pedido.adiantar13} aoMudar={adiantar13 => mudar({ adiantar13 })}>
          Adiantar a 1ª parcela do 13º
        </LinhaDeMarcar>
      </GrupoForm>
      {travaArt134?.liberada && (
        <Aviso gravidade="info">
          {travaArt134.motivo}. Liberado: “{pedido.liberacaoArt134?.motivo}”.
        </Aviso>
      )}
      <div className="sticky -bottom-4 -mx-4 -mb-4 flex flex-wrap items-center justify-end gap-2 rounded-b-xl border-t border-slate-200 bg-white px-4 py-3 sm:-mx-5 sm:px-5">
        {erroDaLei && (
          <div className="basis-full">
            <Aviso
              gravidade="impede"
              papel="alert"
              acoes={
                <Botao variante="escritorio" onClick={() => void liberar()}>
                  Liberar com motivo
                </Botao>
              }
            >
              {erroDaLei}
            </Aviso>
          </div>
        )}
        <span role="status" className="mr-auto text-sm text-amber-800">
          {espera}
        </span>
        <Botao variante="secundario" disabled={salvando} onClick={aoCancelar}>
          Cancelar
        </Botao>
        <Botao type="submit" disabled={salvando}>
          {salvando ? 'Lançando…' : 'Lançar férias'}
        </Botao>
      </div>
    </form>
  )
}
