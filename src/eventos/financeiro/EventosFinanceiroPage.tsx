/*
 * Shows the finance page for events, one section at a time over a shared period. The section and
 * the dates live together in the screen filters; the dates drive a single load whose result goes
 * to whichever section is open. A reading error takes precedence over the loading placeholder, and
 * both replace the section's content while the period and section selectors stay usable.
 */
import { useHoje } from '@/data/calendario/useHoje'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { SeletorDePeriodoDaAgenda } from '../agenda/SeletorDePeriodoDaAgenda'
import { FaturasDosEventos } from '../faturas/FaturasDosEventos'
import { periodoDeUltimosDias } from '../noite/periodo'
import { useDadosDosEventos } from '../noite/useDadosDosEventos'
import { DiariasAPagar } from '../pagar/DiariasAPagar'
import { RemessasDasDiarias } from '../remessas/RemessasDasDiarias'
import { VisaoGeral } from '../resumo/VisaoGeral'
import { SECOES_DO_FINANCEIRO, type SecaoDoFinanceiro } from './secoes'

const DIAS_PADRAO = 30

export function EventosFinanceiroPage() {
  const hoje = useHoje()
  // The rest pattern separates the section from the dates, so periodo can be passed on as it is.
  const [{ secao, ...periodo }, mudar] = useFiltrosDaTela({
    secao: 'visao',
    ...periodoDeUltimosDias(hoje, DIAS_PADRAO),
  })
  const dados = useDadosDosEventos(periodo)
  // Changes only the section; the chosen period carries over.
  const irPara = (nova: SecaoDoFinanceiro) => mudar({ secao: nova })
  // The filter can hold text that matches no section, so it is checked against the list. A value
  // such as 'xyz' opens 'visao' instead of leaving no segment selected.
  const aberta = SECOES_DO_FINANCEIRO.find(({ valor }) => valor === secao)?.valor ?? 'visao'
  const comuns = { dados, periodo }
  return (
    <Pagina>
      <TituloDaPagina />
      <SeletorDePeriodoDaAgenda
        valor={periodo}
        aoMudar={mudar}
        hoje={hoje}
        carregando={dados.carregando}
        total={dados.eventos.length}
        unidade={['evento', 'eventos']}
      />
      <Segmentos rotulo="Seção" valor={aberta} opcoes={SECOES_DO_FINANCEIRO} aoMudar={irPara} />
      {dados.leitura.erro ? (
        <ErroComTentar mensagem={dados.leitura.erro} />
      ) : dados.leitura.carregando ? (
        <Esqueleto linhas={5} altura="h-16" />
      ) : aberta === 'diarias' ? (
        <DiariasAPagar {...comuns} aoMostrarDesde={de => mudar({ de })} />
      ) : aberta === 'remessas' ? (
        <RemessasDasDiarias dados={dados} />
      ) : aberta === 'faturas' ? (
        <FaturasDosEventos {...comuns} />
      ) : (
        <VisaoGeral {...comuns} irPara={irPara} />
      )}
    </Pagina>
  )
}
