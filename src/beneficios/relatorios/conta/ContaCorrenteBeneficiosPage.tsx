/*
 * Joins the readings behind the benefit account and hands them to three tabs: balances, workplaces
 * and settled months. useContaCorrente narrows the settlements to the selected company, reads the
 * person records of the latest one per company and merges the loading and error states, and the
 * page spreads that result into whichever tab is open. Settlements with a problem are listed above
 * the tabs. Both the main button and the redo buttons work by setting the month and company that
 * open JanelaDeApurar.
 */
import { Calculator } from 'lucide-react'
import { useMemo, useState } from 'react'
import { mesAnterior } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { juntarLeituras } from '@/data/leituras/estado'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { ultimaApuracaoPorEmpresa } from '../../contaCorrente/cadeia'
import { rotuloDaCompetencia } from '../../contaCorrente/textos'
import type { ApuracaoBeneficio } from '../../contaCorrente/tipos'
import { useApuracoes, useRetratos } from '../../contaCorrente/useApuracoes'
import { preparaPedidos } from '../../pedidos/quemPode'
import { lugaresDe } from '../base'
import { useCadastros } from '../tela/useCadastros'
import { BeneficioPorPosto } from './BeneficioPorPosto'
import { JanelaDeApurar, type MesAApurar } from './JanelaDeApurar'
import { MesesApurados } from './MesesApurados'
import { SaldosDasPessoas } from './SaldosDasPessoas'

/**
 * The keys are the values kept for the "aba" view and compared when choosing the tab below, so
 * renaming one means changing both places.
 */
const ABAS = { saldos: 'Saldos', postos: 'Por posto', meses: 'Meses apurados' }

function useContaCorrente(mes: string, empresaId: string) {
  const lidas = useApuracoes(mes)
  // Memoised because the list feeds the memo for the latest settlements and, through it, the next
  // reading; a new array on each render would make that work start over.
  const apuracoes = useMemo(
    () => lidas.cabecalhos.filter(apuracao => passaNaEmpresa(apuracao.empresaId, empresaId)),
    [lidas.cabecalhos, empresaId],
  )
  // Depends on the company filter above: the person records are asked for just the latest
  // settlement of each company that passed it.
  const ultimas = useRetratos(useMemo(() => ultimaApuracaoPorEmpresa(apuracoes), [apuracoes]))
  const retratos = useMemo(() => [...ultimas.retratos.values()], [ultimas.retratos])
  const { cadastros, leituras } = useCadastros()
  const nomeDoPosto = useMemo(() => {
    const lugar = lugaresDe(cadastros)
    return (postoId: string) => lugar(postoId).postoNome
  }, [cadastros])
  return {
    apuracoes,
    retratos,
    cadastros,
    nomeDoPosto,
    pedidos: lidas.pedidos,
    ...juntarLeituras(lidas, ultimas, ...leituras),
    // A problem found while reading the person records wins over the state worked out from the
    // settlement headers. Settlements outside the latest ones have no entry in the first map and
    // fall through to the second.
    problemaDe: ({ id }: ApuracaoBeneficio) => ultimas.invalidas.get(id) ?? lidas.estado.get(id),
  }
}

export function ContaCorrenteBeneficiosPage() {
  const { ator } = useAuth()
  const { empresaSelecionada } = useEmpresa()
  const [aba, abrirAba] = useVistaDaTela('aba', ABAS)
  // Null keeps the window unmounted, so each opening starts with fresh state taken from the month
  // and company set here.
  const [aApurar, apurar] = useState<MesAApurar | null>(null)
  const mes = hoje().slice(0, 7)
  const conta = useContaCorrente(mes, empresaSelecionada)
  const { apuracoes, problemaDe } = conta
  // Without a signed-in actor this is false, which hides both the main button and the redo
  // buttons; the notices themselves stay visible.
  const podeApurar = !!ator && preparaPedidos(ator)
  // The filter returns a new array, so the sort doesn't disturb the memoised list. Oldest month
  // first, 2026-01 before 2026-03, because saving a month in JanelaDeApurar also redoes the later
  // ones the server names.
  const aRefazer = apuracoes.filter(problemaDe).sort((a, b) => a.competencia.localeCompare(b.competencia))

  // The error is tested before the loading state, so a failed reading shows its message even while
  // another is still pending.
  return (
    <Pagina>
      <TituloDaPagina
        subtitulo="O comprado contra o realizado de cada mês; a diferença de cada pessoa vai para o pedido seguinte."
        acoes={
          podeApurar && (
            <Botao
              icone={<Calculator aria-hidden size={16} />}
              onClick={() => apurar({ competencia: mesAnterior(mes), empresaId: empresaSelecionada })}
            >
              Apurar um mês
            </Botao>
          )
        }
      />
      <Segmentos rotulo="Ver" valor={aba} opcoes={ABAS} aoMudar={abrirAba} />
      {conta.erro ? (
        <ErroComTentar mensagem={mensagemDeErro(conta.erro, 'ler a conta corrente')} />
      ) : conta.carregando ? (
        <Esqueleto linhas={5} altura="h-16" />
      ) : (
        <>
          <ListaDeAvisos aVista={2}>
            {aRefazer.map(apuracao => {
              const { id, competencia, empresaId, empresaNome } = apuracao
              const refazer = (
                <Botao variante="escritorio" onClick={() => apurar({ competencia, empresaId })}>
                  Refazer
                </Botao>
              )
              return (
                <Aviso key={id} acoes={podeApurar && refazer}>
                  {rotuloDaCompetencia(competencia)}, {empresaNome}: {problemaDe(apuracao)}.
                </Aviso>
              )
            })}
          </ListaDeAvisos>
          {aba === 'saldos' && <SaldosDasPessoas {...conta} />}
          {aba === 'postos' && <BeneficioPorPosto {...conta} />}
          {aba === 'meses' && <MesesApurados {...conta} />}
        </>
      )}
      {aApurar && <JanelaDeApurar inicial={aApurar} aoFechar={() => apurar(null)} />}
    </Pagina>
  )
}
