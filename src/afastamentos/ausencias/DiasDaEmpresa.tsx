/*
 * Shows where a person's leave stands between the company and the INSS, and offers the actions
 * that move it on. DiasDaEmpresa derives everything from the same absences, periods and holidays:
 * the running count, unanswered same-illness questions, late transfers, leaves still to be passed
 * on and periods already with the INSS. The smaller components hold only the state of their own
 * action and save the answer or transfer. Nothing is updated locally after a save, so the screen
 * changes when the parent hands down new data.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { mudarDiasDeAusencia } from '@/data/gravacao/ausencias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { afastamentoPeloInss, MOTIVOS_DE_ZERAR, rotuloDoPeriodo } from '@/escalas/jornada/escalaZerada'
import type { EscalaZerada } from '@/escalas/tipos'
import { podeZerarEscalas } from '@/escalas/zerar/direitos'
import { useAcaoDaEscalaZerada } from '@/escalas/zerar/useAcaoDaEscalaZerada'
import { DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO as DIAS_DA_EMPRESA } from '@/folha/salario/diasDaEmpresa'
import { diasContadosAte, fatosDeAfastamento } from '@/folha/salario/fatosDeAfastamento'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import {
  afastamentosParaOInss,
  afastamentosPorResponder,
  datasDoAfastamento,
  lancamentoDaPassagem,
  passadosTardeAoInss,
} from '../afastamentosParaOInss'
import { AcompanhamentoDoInssDoPeriodo } from '../inss/AcompanhamentoDoInssDoPeriodo'
import type { Ferias } from '../tipos'

/** Um novo atestado da mesma doença, neste prazo, continua a conta do anterior. */
const DIAS_EM_QUE_SOMA = 60

const RESPOSTA_GRAVADA = 'Resposta gravada.'

/**
 * Tells from which day the INSS pays and, for those allowed to zero schedules, records the
 * transfer. The text and the transfer come from the same linha, so the dates shown are those the
 * request is built from.
 */
function PassagemAoInss({ linha }: { linha: ReturnType<typeof afastamentosParaOInss>[number] }) {
  const { inicio, fim, total, consumidoAntes, primeiroDoInss } = linha
  const { ator } = useAuth()
  const { ocupado, erro, executar } = useAcaoDaEscalaZerada()
  // novoId is passed as an initialiser, so it runs when the component mounts and not on later
  // renders. Pressing the button again after a failure therefore sends the same batch id instead
  // of starting a second batch.
  const [loteId] = useState(novoId)
  // Suggests the day after the leave ends: an end on the 10th proposes the 11th. This is only a
  // starting value; a leave with another end gets another key in the list below, which remounts
  // the component and recalculates it.
  const [volta, setVolta] = useState(somarDias(fim, 1))
  const passar = () => executar(...lancamentoDaPassagem(linha, volta, loteId))
  return (
    <Aviso gravidade="impede">
      <div className="flex flex-col gap-2">
        <p>
          O afastamento de {diaBr(inicio)} a {diaBr(fim)} soma {total} dias
          {consumidoAntes > 0 && `, ${consumidoAntes} deles do afastamento anterior`}. A empresa paga {DIAS_DA_EMPRESA}.
          De <strong>{diaBr(primeiroDoInss)}</strong> em diante quem paga é o INSS.
        </p>
        {podeZerarEscalas(ator) && (
          <div className="flex flex-wrap items-end gap-2" data-sem-aviso>
            <CampoForm label="Volta ao trabalho em (vazio, se não se sabe)">
              <CampoData value={volta} aoMudar={setVolta} />
            </CampoForm>
            <Botao disabled={ocupado} onClick={passar}>
              {ocupado ? 'Gravando…' : 'Passar ao INSS'}
            </Botao>
          </div>
        )}
        {erro && <p role="alert">{erro}</p>}
      </div>
    </Aviso>
  )
}

interface PropsDaPergunta {
  linha: ReturnType<typeof afastamentosPorResponder>[number]
  ausencias: readonly Ausencia[]
}

/**
 * Asks whether a leave continues the illness of the previous one. The answer goes to one of two
 * places, depending on whether the leave is a stored period or a group of absence days.
 */
function MesmaDoenca({ linha, ausencias }: PropsDaPergunta) {
  const { chave, periodoId, anterior, seriaDoInss } = linha
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao()
  const zerada = useAcaoDaEscalaZerada()
  // The days of this leave, matched by group id. The id is trimmed before comparing, so
  // surrounding spaces in a stored id do not leave a day out.
  const dias = ausencias.filter(({ grupoId }) => grupoId?.trim() === chave)
  // With a periodoId the answer is sent as an action on the zeroed schedule; without one it is
  // written to the absence days of the group. Both paths report success with the same message.
  const responder = (mesmaDoenca: boolean) =>
    periodoId
      ? zerada.executar({ acao: 'responderDoenca', periodoId, mesmaDoenca }, RESPOSTA_GRAVADA)
      : gravar(() => mudarDiasDeAusencia(dias, { mesmaDoenca }).then(() => RESPOSTA_GRAVADA), 'gravar a resposta')
  // The right required follows the place being written: zeroing schedules for a period, editing
  // for absence days. In the second case there must also be at least one day to change, or the
  // buttons are not offered.
  const pode = periodoId ? podeZerarEscalas(ator) : ator && atorPode(ator, 'editar') && dias.length > 0
  // Joins the busy flags of both paths, so neither button can be pressed while an answer is being
  // saved.
  const ocupado = gravando || zerada.ocupado
  return (
    <Aviso
      acoes={
        pode && (
          <>
            <Botao variante="escritorio" disabled={ocupado} onClick={() => responder(true)}>
              É a mesma
            </Botao>
            <Botao variante="escritorio" disabled={ocupado} onClick={() => responder(false)}>
              É outra
            </Botao>
          </>
        )
      }
    >
      O afastamento {datasDoAfastamento(linha)} é pela mesma doença do {datasDoAfastamento(anterior)}? Se for, de{' '}
      <strong>{diaBr(seriaDoInss)}</strong> em diante quem paga é o INSS. Até a resposta, paga a empresa.
      {zerada.erro && <p role="alert">{zerada.erro}</p>}
    </Aviso>
  )
}

/** O que se respondeu de um afastamento sem atestado: no dos outros, corrige-se no próprio atestado. */
function RespostaDoPeriodo({ periodo: { id: periodoId, mesmaDoenca } }: { periodo: EscalaZerada }) {
  const { ator } = useAuth()
  const { ocupado, erro, executar } = useAcaoDaEscalaZerada()
  // Sends the opposite of the stored answer, so one button serves to correct it in either
  // direction.
  const corrigir = () => executar({ acao: 'responderDoenca', periodoId, mesmaDoenca: !mesmaDoenca }, RESPOSTA_GRAVADA)
  return (
    <div className="flex flex-wrap items-center gap-x-3">
      <p>{mesmaDoenca ? 'Mesma doença do afastamento anterior' : 'Outra doença que não a do afastamento anterior'}</p>
      {podeZerarEscalas(ator) && (
        <Botao variante="fantasma" disabled={ocupado} onClick={corrigir}>
          {mesmaDoenca ? 'Afinal é outra' : 'Afinal é a mesma'}
        </Botao>
      )}
      {erro && <p role="alert">{erro}</p>}
    </div>
  )
}

interface Props {
  ausencias: readonly Ausencia[]
  periodos: readonly EscalaZerada[]
  ferias: readonly Ferias[]
  hoje: Dia
}

/** A conta dos dias pagos pela empresa, o que falta passar ao INSS e o que já está com ele. */
export function DiasDaEmpresa({ ausencias, periodos, ferias, hoje }: Props) {
  const passagens = afastamentosParaOInss({ ausencias, periodos, ferias })
  const fatos = fatosDeAfastamento({ ausencias, periodos, ferias })
  // Taken by position, so the notice about days already used depends on the list being in date
  // order with the latest leave last.
  const ultimo = fatos.at(-1)
  // Collects the keys of leaves that have an answer but no certificate. They are compared with
  // period ids further down, to show the correction button only on those periods.
  const respondidos = fatos.flatMap(({ atestado, mesmaDoenca, chave }) =>
    atestado || mesmaDoenca === null ? [] : chave,
  )
  // Zero when the last leave does not come from an absence or has no end yet, and the notice then
  // stays hidden. It also disappears once the count passes the company's limit.
  const gastos = ultimo?.origem === 'ausencia' && ultimo.fim ? diasContadosAte(ultimo, ultimo.fim) : 0
  // Last day on which a new certificate still continues the count. A leave ending on 1 March gives
  // 30 April, and the notice still shows on that day because the comparison with hoje includes
  // equality.
  const somaAte = ultimo?.fim ? somarDias(ultimo.fim, DIAS_EM_QUE_SOMA) : ''
  return (
    <>
      {gastos > 0 && gastos <= DIAS_DA_EMPRESA && somaAte >= hoje && (
        <Aviso gravidade="info">
          {gastos} de {DIAS_DA_EMPRESA} dias pagos pela empresa. Um novo atestado da mesma doença até {diaBr(somaAte)}{' '}
          continua esta conta.
        </Aviso>
      )}
      {afastamentosPorResponder({ ausencias, periodos, ferias }).map(linha => (
        <MesmaDoenca key={linha.chave} linha={linha} ausencias={ausencias} />
      ))}
      {passadosTardeAoInss({ ausencias, periodos, ferias }).map(({ chave, frase }) => (
        <Aviso key={chave} gravidade="impede">
          {frase}
        </Aviso>
      ))}
      {passagens.map(linha => (
        <PassagemAoInss key={`${linha.chave} ${linha.fim}`} linha={linha} />
      ))}
      {periodos
        .filter(({ motivo, canceladoEm }) => afastamentoPeloInss(motivo) && !canceladoEm)
        .map(periodo => (
          <div key={periodo.id} className="flex flex-col gap-1 rounded-md border border-slate-200 px-3 py-2.5 text-sm">
            <p className="font-medium">
              {MOTIVOS_DE_ZERAR[periodo.motivo!]} · {rotuloDoPeriodo(periodo)}
            </p>
            {respondidos.includes(periodo.id) && <RespostaDoPeriodo periodo={periodo} />}
            <AcompanhamentoDoInssDoPeriodo
              leSaude
              periodo={periodo}
              hoje={hoje}
              nome={periodo.funcionarioNome ?? ''}
              mostrarPendencias={3}
            />
          </div>
        ))}
    </>
  )
}
