/*
 * Shows the home screen of the signatures module: four counts, a list of alerts, a 30-day chart
 * and shortcuts to the other screens. usePainel derives the counts, alerts and points from one
 * list of documents and one clock reading, so the blocks agree with each other. While the list
 * loads, placeholders stand in for these blocks, and an error replaces the counts and hides the
 * alerts and chart. The shortcuts depend only on the permissions of the user, so they stay in
 * place in both cases.
 */
import { ChartColumn, FilePlus2, FileStack, Files, LayoutTemplate, type LucideIcon, PenLine } from 'lucide-react'
import { useMemo } from 'react'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { CartaoKpi } from '@/data/ui/graficos/cartoes'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { useNavegar } from '@/shell/inicio/navegar'
import { estaNaLixeira } from '../../envelope/guarda'
import { useDocumentos } from '../../useDocumentos'
import { comecoDoDia } from '../lista/filtrarEnvelopes'
import { AlertasDoPainel } from './AlertasDoPainel'
import { CartaoDeAtalho } from './CartaoDeAtalho'
import { alertasDoModulo, contagensDoPainel } from './contagensEAlertas'
import { GraficoDoModulo } from './GraficoDoModulo'
import { estatisticasDoPeriodo, pontosDoGrafico, resumoParaRelatorio } from './relatorio'

/**
 * Today is one of these days. The same constant feeds the date range, the card title and the chart
 * description.
 */
const DIAS_DO_GRAFICO = 30

/**
 * tela is the key checked against the user's permissions, and it is removed before the rest is
 * spread into CartaoDeAtalho. para also serves as the React key, so it must differ between
 * entries, while tela may repeat.
 */
interface Atalho {
  tela: string
  para: string
  icone: LucideIcon
  titulo: string
  texto: string
}

/**
 * Order matters: the first entry left after the permission filter is the highlighted card. A user
 * who may not open 'assinaturas' loses the first two, and the highlight moves to the next one
 * allowed.
 */
const ATALHOS: readonly Atalho[] = [
  {
    tela: 'assinaturas',
    para: '/app/assinaturas?novo=1',
    icone: FilePlus2,
    titulo: 'Novo documento',
    texto: 'Envie um PDF ou um modelo para assinar.',
  },
  {
    tela: 'assinaturas',
    para: '/app/assinaturas',
    icone: Files,
    titulo: 'Documentos',
    texto: 'Acompanhe quem já respondeu e quem falta.',
  },
  {
    tela: 'assinaturas-em-massa',
    para: '/app/assinaturas-em-massa',
    icone: FileStack,
    titulo: 'Envio em massa',
    texto: 'O mesmo documento para muita gente.',
  },
  {
    tela: 'assinaturas-modelos',
    para: '/app/assinaturas-modelos',
    icone: LayoutTemplate,
    titulo: 'Modelos',
    texto: 'Textos e PDFs que se repetem.',
  },
  {
    tela: 'minhas-assinaturas',
    para: '/app/minhas-assinaturas',
    icone: PenLine,
    titulo: 'Minhas assinaturas',
    texto: 'O que espera a sua assinatura.',
  },
  {
    tela: 'assinaturas-relatorios',
    para: '/app/assinaturas-relatorios',
    icone: ChartColumn,
    titulo: 'Relatórios',
    texto: 'Quanto demora, quem envia e por que recusam.',
  },
]

/** As contas da tela, refeitas a cada minuto e a cada notícia. */
function usePainel() {
  const { data, carregando, erro } = useDocumentos()
  // A new value each minute reruns the memo below, so deadlines and alerts move on even when no
  // document changes.
  const agoraMs = useAgora(60_000)
  const contas = useMemo(() => {
    // Documents in the bin are dropped once here, before the counts, alerts and chart are worked
    // out.
    const envelopes = data.filter(envelope => !estaNaLixeira(envelope))
    // hoje takes no argument, so the agoraMs dependency is what makes the day roll over at
    // midnight on an open screen.
    const ultimoDia = hoje()
    // Both ends are included, hence 1 - 30 = -29: with today at 2026-12-10, the chart starts on
    // 2026-11-11 and covers 30 days.
    const primeiroDia = somarDias(ultimoDia, 1 - DIAS_DO_GRAFICO)
    const agora = new Date(agoraMs).toISOString()
    // The end passed is the start of tomorrow, so that all of today falls within the period. The
    // chart below takes day names instead, with today as its last day.
    const { porDia } = estatisticasDoPeriodo(
      envelopes.map(envelope => resumoParaRelatorio(envelope, agora)),
      comecoDoDia(primeiroDia),
      comecoDoDia(somarDias(ultimoDia, 1)),
    )
    return {
      contagens: contagensDoPainel(envelopes, agoraMs),
      alertas: alertasDoModulo(envelopes, agoraMs),
      pontos: pontosDoGrafico(porDia, primeiroDia, ultimoDia),
    }
  }, [data, agoraMs])
  return { ...contas, carregando, erro }
}

export function PainelDasAssinaturasPage() {
  const { ator } = useAuth()
  const navegar = useNavegar()
  const { contagens, alertas, pontos, carregando, erro } = usePainel()
  // Without an ator nothing may be opened, so no shortcut is shown.
  const abre = (tela: string) => !!ator && podeAbrir(ator.role, tela, ator.permissoes, ator.isSuperAdmin)
  const { aguardando, vencendoEm3Dias, concluidosNoMes, recusasEDiscordancias } = contagens
  return (
    <Pagina>
      <TituloDaPagina />
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os documentos')} />
      ) : carregando ? (
        <Esqueleto linhas={1} altura="h-20" />
      ) : (
        <div className="grid grid-cols-2 gap-3 lg:grid-cols-4">
          <CartaoKpi
            rotulo="Esperando respostas"
            valor={aguardando}
            aoClicar={() => void navegar('/app/assinaturas?situacao=em_curso')}
          />
          <CartaoKpi rotulo="Vencem em 3 dias" valor={vencendoEm3Dias} tom={vencendoEm3Dias ? 'atencao' : 'neutro'} />
          <CartaoKpi rotulo="Concluídos neste mês" valor={concluidosNoMes} />
          <CartaoKpi
            rotulo="Recusas e ressalvas no mês"
            valor={recusasEDiscordancias}
            tom={recusasEDiscordancias ? 'atencao' : 'neutro'}
          />
        </div>
      )}
      <div className="grid items-start gap-4 lg:grid-cols-2">
        {!erro && (
          <Cartao>
            <CartaoTitulo>Pede a sua atenção</CartaoTitulo>
            {carregando ? <Esqueleto linhas={5} altura="h-12" /> : <AlertasDoPainel alertas={alertas} />}
          </Cartao>
        )}
        <div className="flex min-w-0 flex-col gap-4">
          {!erro && (
            <Cartao>
              <CartaoTitulo>Últimos {DIAS_DO_GRAFICO} dias</CartaoTitulo>
              {carregando ? (
                <Esqueleto linhas={1} altura="h-44" />
              ) : (
                <GraficoDoModulo
                  pontos={pontos}
                  descricao={`Documentos enviados e concluídos nos últimos ${DIAS_DO_GRAFICO} dias`}
                />
              )}
            </Cartao>
          )}
          <nav aria-label="Atalhos das assinaturas" className="grid gap-3 sm:grid-cols-2">
            {ATALHOS.filter(({ tela }) => abre(tela)).map(({ tela: _, ...atalho }, i) => (
              <CartaoDeAtalho key={atalho.para} {...atalho} destaque={i === 0} />
            ))}
          </nav>
        </div>
      </div>
    </Pagina>
  )
}
