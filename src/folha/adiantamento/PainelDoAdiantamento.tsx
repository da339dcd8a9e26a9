/*
 * Lets a user see, close, reopen and print the monthly adiantamento of one company at a time. The
 * outer panel works out which companies to offer and which is selected; the inner one finds the
 * saved record, computes a plan when nothing is closed, and hands the actions to
 * useAcoesDoAdiantamento. A record can be absent, closed or reopened, and nearly everything on the
 * screen follows from which of the three it is.
 */
import { useMemo, useState } from 'react'
import { ultimoDiaDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { dataHoraBrAs, diaBr } from '@/data/calendario/textos'
import { BotaoDeImprimir } from '@/data/papel/BotaoDeImprimir'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import type { ContextoDaFolha } from '../calculo/contexto'
import { fechaAFolha } from '../direitos'
import { escolhidosDaReaberta, NADA_ESCOLHIDO } from '../fechamento/escolhaDaReaberta'
import { QuemRecalcular } from '../fechamento/QuemRecalcular'
import { folhaFechadaVigente } from '../folhaFechada'
import type { Previa } from '../previa/tipos'
import { textoDaFolhaJaFechada } from './adiantamentoGuardado'
import { primeiroDiaDoAdiantamento } from './adiantamentosPagos'
import { ListasDoAdiantamento } from './ListasDoAdiantamento'
import { planoDaEmpresa, quemMudariaNoAdiantamento } from './planoDaEmpresa'
import { diaPropostoDoAdiantamento } from './planoDoAdiantamento'
import type { AdiantamentoFechado } from './tipos'
import { useAcoesDoAdiantamento } from './useAcoesDoAdiantamento'

function Situacao({ registro }: { registro: AdiantamentoFechado | undefined }) {
  if (!registro)
    return <Aviso gravidade="info">Em aberto: até fechar, a folha do mês desconta o percentual de cada ficha.</Aviso>
  // Tested before the closed case because a reopened record still exists and would otherwise be
  // announced as closed.
  if (registro.reabertoEm)
    return (
      <Aviso>
        Reaberto por {registro.reabertoPor} em {dataHoraBrAs(registro.reabertoEm)}: {registro.motivoReabertura}.
        Enquanto não for fechado de novo, a folha do mês não desconta adiantamento de ninguém desta empresa.
      </Aviso>
    )
  return (
    <Aviso gravidade="certo">
      Fechado por {registro.fechadoPor} em {dataHoraBrAs(registro.fechadoEm)}, pago em {diaBr(registro.dataPagamento)}.
      A folha do mês desconta o que foi pago.
    </Aviso>
  )
}

function AdiantamentoDaEmpresa({ contexto, empresaId }: { contexto: ContextoDaFolha; empresaId: string }) {
  const { ator } = useAuth()
  const { competencia, empresas, funcionarios, config, adiantamentos } = contexto
  const { ferias } = contexto.ponto
  const { rescisoes, zeradas } = contexto.registros
  const acoes = useAcoesDoAdiantamento(contexto, empresaId)
  const registro = adiantamentos.find(gravado => gravado.empresaId === empresaId)
  // Undefined both when there is no record and when it was reopened. Code that must tell the two
  // apart uses reaberto.
  const fechado = registro?.reabertoEm ? undefined : registro
  const [escolhido, setEscolhido] = useState<string | null>(null)
  // The day picked on the screen wins, then the one saved in the record, which a reopened
  // adiantamento still has, and last the proposed one. Picking a day stores nothing until the
  // adiantamento is closed.
  const dataPagamento =
    escolhido ?? registro?.dataPagamento ?? diaPropostoDoAdiantamento(config, empresaId, competencia)
  const [escolha, setEscolha] = useState(NADA_ESCOLHIDO)
  const reaberto = !!registro && !fechado
  // The first day counts as paid already when it is today. Only a reopened record can get here as
  // true.
  const jaSePagou = reaberto && primeiroDiaDoAdiantamento(registro) <= hoje()
  // The order matters: first who would change, then which of them were chosen, then the plan made
  // with that choice. Outside a reopening there is nobody to choose, and escolhidos goes as null,
  // which is not the same as an empty choice. Any new value read inside must join the
  // dependencies, or the plan would go stale.
  const { plano, mudariam, escolhidos } = useMemo(() => {
    // ferias is a map whose values are lists, so they are joined into a single list here.
    const doMes = { config, adiantamentos, rescisoes, zeradas, ferias: [...ferias.values()].flat() }
    const registros = { empresas, funcionarios, ...doMes }
    const pedido = { competencia, empresaId, dataPagamento }
    const mudariam = reaberto ? quemMudariaNoAdiantamento(pedido, registros) : []
    const escolhidos = reaberto ? escolhidosDaReaberta(mudariam, escolha, jaSePagou) : null
    return { plano: planoDaEmpresa({ ...pedido, escolhidos }, registros), mudariam, escolhidos }
  }, [
    competencia,
    empresaId,
    dataPagamento,
    empresas,
    funcionarios,
    config,
    adiantamentos,
    rescisoes,
    zeradas,
    ferias,
    reaberto,
    jaSePagou,
    escolha,
  ])
  // A closed adiantamento shows what was saved in it. The plan is still computed, but a percentual
  // changed in a ficha afterwards doesn't alter the figures on the screen.
  const { linhas, fora, totalCentavos } = fechado ?? plano
  const folhaFechada = !!folhaFechadaVigente(contexto.fechadas, competencia, empresaId)
  // Once the folha of the month is closed, nobody closes or reopens the adiantamento from here,
  // whatever their rights; the receipts of a closed one can still be printed.
  const podeMudar = !!ator && fechaAFolha(ator) && !folhaFechada

  // This return must stay below the hooks, which React needs to run in the same order on every
  // render. With the folha closed and no closed adiantamento, the notice takes the place of the
  // whole panel.
  if (folhaFechada && !fechado) return <Aviso gravidade="info">{textoDaFolhaJaFechada(competencia)}</Aviso>
  return (
    <>
      <Situacao registro={registro} />
      <div className="flex flex-wrap items-start justify-end gap-2">
        {fechado ? (
          <>
            {podeMudar && (
              <Botao
                variante="secundario"
                disabled={acoes.gravando}
                onClick={() => {
                  // Clears the choice before reopening, so that one made in an earlier reopening
                  // doesn't enter the new calculation.
                  setEscolha(NADA_ESCOLHIDO)
                  void acoes.reabrir(fechado)
                }}
              >
                Reabrir o adiantamento
              </Botao>
            )}
            <BotaoDeImprimir
              variante="secundario"
              itens={fechado.linhas}
              rotulo="Imprimir os recibos"
              aoImprimir={linhas => acoes.imprimirRecibos(linhas, fechado.dataPagamento)}
            />
          </>
        ) : (
          <>
            <CampoForm label="Dia do pagamento" error={plano.erro} className="mr-auto w-48">
              <CampoData
                value={dataPagamento}
                aoMudar={setEscolhido}
                min={`${competencia}-01`}
                max={ultimoDiaDoMes(competencia)}
              />
            </CampoForm>
            {podeMudar && (
              <Botao
                className="mt-6"
                disabled={acoes.gravando || !linhas.length}
                onClick={() => acoes.fechar(plano, dataPagamento, escolhidos)}
              >
                {acoes.gravando ? 'Gravando…' : 'Fechar o adiantamento'}
              </Botao>
            )}
          </>
        )}
      </div>
      {reaberto && podeMudar && !plano.erro && (
        <QuemRecalcular
          mudariam={mudariam}
          escolhidos={escolhidos}
          escolha={escolha}
          aoEscolher={setEscolha}
          doPagoAMais=", que a folha não vai descontar"
        />
      )}
      <Indicadores
        itens={[
          { rotulo: fechado ? 'Total pago' : 'Total a adiantar', valor: formatarCentavos(totalCentavos) },
          { rotulo: 'Recebem', valor: linhas.length },
          { rotulo: 'Ficam de fora', valor: fora.length },
        ]}
      />
      {(fechado || !plano.erro) && <ListasDoAdiantamento linhas={linhas} fora={fora} />}
    </>
  )
}

/** As empresas da tela que têm adiantamento no mês: gente com percentual na ficha, ou um já fechado. */
function empresasQueAdiantam({ empresaId, funcionarios, adiantamentos, empresaDe }: ContextoDaFolha): string[] {
  // With a company already set in the context it is the only one offered, even if nobody there has
  // a percentual.
  if (empresaId) return [empresaId]
  // A percentual of zero or a missing one drops the person.
  const comGente = funcionarios.filter(({ adiantamentoQuinzenalPct }) => adiantamentoQuinzenalPct).map(empresaDe)
  // Companies with a record stay in the list even when no ficha has a percentual any more. People
  // in e2, e1 and e2 plus a record of e3 give e1, e2, e3, without repetition and in a stable
  // order.
  return [...new Set([...comGente, ...adiantamentos.map(registro => registro.empresaId)])].sort()
}

/**
 * The key with month and company makes React mount the inner panel anew when either changes, so a
 * day or a choice made for one company is never carried to another.
 */
export function PainelDoAdiantamento({ previa: { contexto } }: { previa: Previa }) {
  const [escolhida, setEscolhida] = useState<string | null>(null)
  const ids = empresasQueAdiantam(contexto)
  // A selection that is no longer in the list falls back to the first company. With an empty list,
  // it uses what empresaDe gives for a ficha with no data; if that is empty, the heading is left
  // out.
  const empresaId = ids.find(id => id === escolhida) ?? ids[0] ?? contexto.empresaDe({})
  // An id that matches no company, such as that of fichas without one, gets the fixed label.
  const nomeDe = (id: string) => contexto.empresas.find(empresa => empresa.id === id)?.nome ?? 'Fichas sem empresa'
  return (
    <section aria-label="Adiantamento do mês" className="flex flex-col gap-3">
      {ids.length > 1 ? (
        <div>
          <Segmentos
            rotulo="Empresa do adiantamento"
            valor={empresaId}
            opcoes={ids.map(valor => ({ id: valor, nome: nomeDe(valor) }))}
            aoMudar={setEscolhida}
          />
        </div>
      ) : (
        empresaId && <h2 className="text-base font-semibold text-slate-900">{nomeDe(empresaId)}</h2>
      )}
      <AdiantamentoDaEmpresa key={`${contexto.competencia} ${empresaId}`} contexto={contexto} empresaId={empresaId} />
    </section>
  )
}
