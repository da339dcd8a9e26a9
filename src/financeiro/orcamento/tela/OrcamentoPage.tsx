/*
 * Shows the budget of the whole group for one month, in a tab of categories and a tab of spending
 * limits. Month and tab live in the address, so a reload or a copied link lands on the same view.
 * useDadosDoOrcamento reads everything for that month, and its result feeds the printed paper, the
 * filling by average and both tabs. The signed-in ator decides which buttons and notices appear.
 */
import { Printer } from 'lucide-react'
import { useState } from 'react'
import { useSearchParams } from 'react-router'
import { ehMes } from '@/data/calendario/dias'
import { useHoje } from '@/data/calendario/useHoje'
import { useImprimir } from '@/data/papel/useImprimir'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { limitesDe } from '@/sessao/permissoes/limites'
import { useMarcaDoFinanceiro } from '@/shell/identidade/useMarcaDoFinanceiro'
import { AvisoDeParteDosClientes } from '../../AvisoDeParteDosClientes'
import { AvisoSemEmpresa } from '../../AvisoSemEmpresa'
import { lancaDespesas } from '../../direitos'
import { soVeParteDoGasto } from '../../limites/avisosDePagamentoPorLimite'
import { AbaDosLimites } from '../../limites/tela/AbaDosLimites'
import { papelOrcamento } from '../../papeis/papelOrcamento'
import { preencherPelaMedia } from '../gravarOrcamento'
import { AbaDasCategorias } from './AbaDasCategorias'
import { useDadosDoOrcamento } from './useDadosDoOrcamento'

/**
 * The keys are also the values that aba takes in the address, so renaming one breaks links already
 * saved.
 */
const ABAS = { categorias: 'Categorias', limites: 'Limites de gasto' }

export function OrcamentoPage() {
  const { ator } = useAuth()
  // O orçamento é um só, do grupo inteiro, esteja que empresa estiver escolhida no topo, e veja quem o imprime as que vir.
  const marca = useMarcaDoFinanceiro(null)
  const notify = useToast()
  const mostrarPapel = useImprimir()
  const [busca, setBusca] = useSearchParams()
  const [preenchendo, setPreenchendo] = useState(false)
  const hoje = useHoje()
  const pedido = busca.get('mes')
  // A missing or malformed month falls back to the current one: '2025-03-14' is cut to '2025-03'.
  const mes = ehMes(pedido) ? pedido : hoje.slice(0, 7)
  // Anything other than 'limites' opens the categories, so an unknown value still shows a tab.
  const aba = busca.get('aba') === 'limites' ? 'limites' : 'categorias'
  // Writes month and tab together, with the change on top, because setBusca replaces the whole
  // query. The replace option keeps each switch out of the browser history.
  const irPara = (mudanca: Record<string, string>) => setBusca({ mes, aba, ...mudanca }, { replace: true })
  // AbaDasCategorias is keyed by the month below, so it mounts afresh when mes changes and keeps
  // no local state from the month before.
  const doMes = useDadosDoOrcamento(mes)
  const { dados, orcamento, leitura } = doMes
  const pronto = !leitura.carregando && !leitura.erro
  const parcial = !!ator && soVeParteDoGasto(ator)
  const podeEditar = !!ator && lancaDespesas(ator)
  // A média de quem só vê uma parte seria o teto, ou a meta, do grupo inteiro.
  const podePreencher = podeEditar && !parcial && !limitesDe(ator).clientes.length

  // Works on the data on screen at the click. The button is disabled until the reading ends and
  // again while this runs, so a second click does not start another fill.
  async function preencher() {
    setPreenchendo(true)
    await preencherPelaMedia({ ...dados, mes, orcamento }, notify)
    setPreenchendo(false)
  }

  function imprimir() {
    // The notice on screen is not part of what goes to the paper, so partial spending has to be
    // declared here as well.
    const filtros = [parcial ? 'Gasto parcial: só as empresas de quem imprimiu' : 'Todas as empresas']
    mostrarPapel(papelOrcamento({ comparacao: doMes.comparacao, filtros, marca }), 'o orçamento')
  }

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Orçamento"
        subtitulo="Quanto o grupo inteiro pode gastar no mês, e quanto já gastou, pela competência."
        acoes={
          aba === 'categorias' && (
            <>
              <Botao
                variante="secundario"
                icone={<Printer aria-hidden size={16} />}
                disabled={!pronto}
                onClick={imprimir}
              >
                Imprimir
              </Botao>
              {podePreencher && (
                <Botao disabled={!pronto || preenchendo} onClick={preencher}>
                  {preenchendo ? 'Preenchendo…' : 'Preencher pela média'}
                </Botao>
              )}
            </>
          )
        }
      />
      <div className="flex flex-wrap items-center justify-between gap-2">
        <Segmentos rotulo="O que mostrar" valor={aba} opcoes={ABAS} aoMudar={aba => irPara({ aba })} />
        <CampoMes setas valor={mes} aoMudar={mes => irPara({ mes })} />
      </div>
      {parcial && (
        <Aviso>
          <b>O gasto mostrado é parcial.</b> O orçamento e os limites valem para o grupo inteiro, e você só vê os
          lançamentos das suas empresas.
        </Aviso>
      )}
      <AvisoDeParteDosClientes />
      <AvisoSemEmpresa {...dados} />
      <AguardarLeitura leitura={leitura} oQue="os lançamentos">
        {aba === 'limites' ? (
          <AbaDosLimites dados={dados} mes={mes} />
        ) : (
          <AbaDasCategorias key={mes} {...doMes} podeEditar={podeEditar} />
        )}
      </AguardarLeitura>
    </Pagina>
  )
}
