/*
 * Walks the user through sending the month's timesheets for signature in four steps: month,
 * recipients, company signature with deadline and reminder, and a final check. The month and its
 * data come from the parent, while the choices made along the way live here and survive moving
 * back and forth. On the last step those choices are turned into a preview, and sending uses
 * exactly the people the preview says will receive. Progress and results come back through the
 * sending hook and appear below the preview.
 */
import { useMemo, useState } from 'react'
import { useConfigAssinaturas, useSetoresDeAssinatura } from '@/assinaturas/ajustes/useConfigAssinaturas'
import { CampoLembreteAutomatico, CampoPrazoEmDias } from '@/assinaturas/enviar/AssinaturaDaEmpresa'
import { PassosDoEnvio } from '@/assinaturas/pecas/PassosDoEnvio'
import type { Envelope, LembreteAutomatico } from '@/assinaturas/tipos'
import { useCapacidadesDeEnvio } from '@/assinaturas/useCapacidadesDeEnvio'
import { EscolhaDeQuem } from '@/cadastro/equipe/EscolhaDeQuem'
import { escolhaDe, pessoasDaEscolha } from '@/cadastro/equipe/escolha'
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import type { QuadroDoPonto } from '../../conferir/useQuadroDoPonto'
import type { EspelhosDoMes } from '../useEspelhosDoMes'
import { CartoesDaPrevia } from './CartoesDaPrevia'
import { EscolhaDaAssinaturaDaEmpresa } from './EscolhaDaAssinaturaDaEmpresa'
import { assinanteDaEscolha, guardarEscolhaDaEmpresa, lerEscolhaDaEmpresa } from './escolhaDaEmpresa'
import { previaDoEnvio } from './previaDoEnvio'
import { PRAZO_COM_A_EMPRESA_PRIMEIRO } from './rascunhoDoEspelho'
import { useEnvioDoMes } from './useEnvioDoMes'

/**
 * The index in this list is the step number used by podeSeguir and by the blocks in the window, so
 * reordering or inserting a step means changing those as well.
 */
const PASSOS = ['Competência', 'Quem recebe', 'Empresa, prazo e lembrete', 'Conferir e enviar']
const ULTIMO = PASSOS.length - 1

/**
 * Someone who had already been sent the document is not painted as a failure: red is kept for
 * entries that are neither ok nor jaExistia, and those show their motivo.
 */
const Enviados = ({ enviados }: Pick<ReturnType<typeof useEnvioDoMes>, 'enviados'>) => (
  <ul aria-label="Andamento do envio" className="max-h-48 overflow-y-auto text-sm empty:hidden">
    {enviados.map(envio => (
      <li key={envio.id} className={juntarClasses(!envio.ok && !envio.jaExistia && 'text-red-700')}>
        {envio.nome} — {envio.ok ? 'enviado' : envio.jaExistia ? 'já tinha sido enviado' : envio.motivo}
      </li>
    ))}
  </ul>
)

interface Props {
  mes: Mes
  /** Já escolhidos ao abrir. */
  quemRecebe: readonly string[]
  /**
   * The new month is the parent's to load. Until espelhos arrives for it, the first step does not
   * let the user continue.
   */
  aoMudarMes: (mes: Mes) => void
  quadro: QuadroDoPonto
  /** Nulos enquanto o mês é apurado. */
  espelhos: EspelhosDoMes | null
  envelopes: readonly Envelope[]
  aoFechar: () => void
}

export function AssistenteDeEnvio({ mes, quemRecebe, aoMudarMes, quadro, espelhos, envelopes, aoFechar }: Props) {
  const { orgId } = useAuth()
  const { config } = useConfigAssinaturas()
  const { setores } = useSetoresDeAssinatura()
  const { enviar, parar, andamento, enviados } = useEnvioDoMes()
  const [passo, setPasso] = useState(0)
  // Read only when the window mounts. A later change in quemRecebe does not alter a choice already
  // under way.
  const [quem, setQuem] = useState(() => escolhaDe(quemRecebe))
  const [escolha, setEscolha] = useState(() => lerEscolhaDaEmpresa(orgId))
  // Undefined means the user has not touched the field, which lets the default below keep
  // following the other choices. The reminder works the same way.
  const [prazo, setPrazo] = useState<number>()
  const [lembrete, setLembrete] = useState<LembreteAutomatico>()

  // Memoised so the list keeps its identity between renders, which in turn keeps the memo of
  // escolhidas valid. It is empty while the month is being worked out.
  const pessoas = useMemo(() => espelhos?.linhas.map(({ pessoaDoEspelho }) => pessoaDoEspelho) ?? [], [espelhos])
  const escolhidas = useMemo(() => pessoasDaEscolha(pessoas, quem), [pessoas, quem])
  const empresa = assinanteDaEscolha(escolha, setores)
  const capacidades = useCapacidadesDeEnvio()
  // Until a deadline is typed, it follows the signing order: with the company first it is
  // PRAZO_COM_A_EMPRESA_PRIMEIRO, otherwise the configured default. Going back to change the order
  // changes it too, but a typed value stays.
  const opcoes = {
    capacidades,
    empresa,
    prazoDias: prazo ?? (empresa?.ordem === 'empresa-primeiro' ? PRAZO_COM_A_EMPRESA_PRIMEIRO : config.prazoDiasPadrao),
    lembrete: lembrete ?? config.lembretePadrao,
  }
  // The month text is split into numbers, so a month written 05 reaches the preview as 5.
  const [ano, numero] = mes.split('-').map(Number) as [number, number]
  // False before the last step, so it also serves as the test for being there. It is worked out
  // again on each render and follows the envelopes received from the parent.
  const previa =
    passo === ULTIMO &&
    previaDoEnvio({
      ...opcoes,
      pessoas: escolhidas,
      escalas: quadro.escalas,
      envelopes,
      ano,
      mes: numero,
      hoje: hoje(),
    })
  // One condition per step: data and sending capabilities loaded, at least one person chosen, and
  // either no company signature or a signer that was actually found. The last step has no entry
  // because its button sends instead of continuing.
  const podeSeguir = [!!espelhos && !!capacidades, escolhidas.length > 0, !escolha.com || !!empresa][passo]
  // Stays falsy while the capabilities are unknown, so the warning does not flash during loading.
  // It takes every channel being unavailable to show it.
  const semCanal = capacidades && !capacidades.canais.some(({ disponivel }) => disponivel)

  // The company choice is remembered only here, so closing the window midway does not replace the
  // one saved before. The promise is not awaited: the outcome is read from andamento and enviados.
  function enviarOMes() {
    if (!previa || !espelhos) return
    guardarEscolhaDaEmpresa(orgId, escolha)
    void enviar(previa.vao, espelhos, opcoes)
  }

  // While a sending is in progress, going back, cancelling and sending again are all disabled.
  // That keeps the choices from changing under it and stops a second click from starting another
  // run; the way to interrupt is the stop action on the progress bar.
  const rodape = (
    <>
      {passo ? (
        <Botao variante="secundario" disabled={!!andamento} onClick={() => setPasso(passo - 1)}>
          Voltar
        </Botao>
      ) : (
        <BotaoCancelar disabled={!!andamento} />
      )}
      {previa ? (
        <Botao
          disabled={!previa.vao.length || !!andamento}
          onClick={enviarOMes}
        >{`Enviar ${previa.vao.length} espelho(s)`}</Botao>
      ) : (
        <Botao disabled={!podeSeguir} onClick={() => setPasso(passo + 1)}>
          Continuar
        </Botao>
      )}
    </>
  )
  return (
    <Janela
      open
      size="lg"
      aoFechar={aoFechar}
      title="Enviar espelhos para assinatura"
      subtitulo={mesBr(mes)}
      footer={rodape}
    >
      <div className="flex flex-col gap-4">
        <PassosDoEnvio passos={PASSOS} atual={passo} />
        {semCanal && (passo === 0 || previa) && (
          <Aviso>
            {capacidades.canais[0]?.motivo} Imprima o espelho de cada pessoa para colher a assinatura no papel.
          </Aviso>
        )}
        {passo === 0 && <CampoMes setas ate={hoje().slice(0, 7)} valor={mes} aoMudar={aoMudarMes} />}
        {passo === 0 && mes >= hoje().slice(0, 7) && (
          <Aviso gravidade="info">Este mês ainda não acabou: o espelho sai só com os dias até hoje.</Aviso>
        )}
        {passo === 1 && (
          <EscolhaDeQuem
            pessoas={pessoas}
            clientes={quadro.clientes}
            postos={quadro.postos}
            empresas={quadro.empresas}
            valor={quem}
            aoMudar={setQuem}
          />
        )}
        {passo === 2 && (
          <>
            <EscolhaDaAssinaturaDaEmpresa valor={escolha} aoMudar={setEscolha} />
            <div className="max-w-56">
              <CampoPrazoEmDias dias={opcoes.prazoDias} aoMudar={setPrazo} />
            </div>
            <CampoLembreteAutomatico lembrete={opcoes.lembrete} aoMudar={setLembrete} />
          </>
        )}
        {previa && (
          <>
            <CartoesDaPrevia previa={previa} />
            <BarraDeAndamento rotulo="Enviando os espelhos" andamento={andamento} aoParar={parar} />
            <Enviados enviados={enviados} />
          </>
        )}
      </div>
    </Janela>
  )
}
