/*
 * Chooses between two views by role: administrators get the tabbed centre, other signed-in people
 * get just the history of their own areas. In the tabbed view the configuration is read once and
 * shared by the tabs that need it. Moving between tabs with a filter goes through the URL
 * parameters, which is how a click in the summary opens another tab already narrowed down.
 */
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { administraAEmpresaToda } from '@/sessao/permissoes/alcance'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { areasDaPessoa } from '../areasDaPessoa'
import { AbaDosCanais } from '../canal/AbaDosCanais'
import { AbaDoHistorico } from '../historico/AbaDoHistorico'
import { AbaDaVisao } from './AbaDaVisao'
import { AbaDosAvisos } from './AbaDosAvisos'
import { AbaDosRemetentes } from './AbaDosRemetentes'
import { useConfigDaComunicacao } from './useConfigDaComunicacao'

/**
 * The const assertion keeps the values as literals, and Aba is derived from them, so a new tab is
 * added here and the type follows.
 */
const ABAS = [
  { valor: 'visao', rotulo: 'Visão geral' },
  { valor: 'avisos', rotulo: 'Avisos' },
  { valor: 'remetentes', rotulo: 'Remetentes' },
  { valor: 'canais', rotulo: 'Canais' },
  { valor: 'historico', rotulo: 'Histórico' },
] as const
type Aba = (typeof ABAS)[number]['valor']

/**
 * Kept apart from the page so that its hooks, including the configuration read, run for
 * administrators and not for everyone who opens the page.
 */
function CentralDoAdministrador({ ator, inicial }: { ator: Ator; inicial: Aba }) {
  const central = useConfigDaComunicacao(true)
  // Typed as a plain string because the stored choice may hold something that is not a tab; it is
  // checked below before use.
  const [escolha, escolher] = useFiltrosDaTela<{ aba: string }>({ aba: inicial })
  const [, trocar] = useParametrosDaUrl()
  const abreCanais = podeAbrir(ator.role, 'canais-comunicacao', ator.permissoes, ator.isSuperAdmin)
  // The channels tab has its own permission. Removing it from this list hides the button and,
  // because aba is looked up in the same list, also keeps the content from opening.
  const abas = ABAS.filter(({ valor }) => valor !== 'canais' || abreCanais)
  // An unknown value, or 'canais' for someone without access, falls back to the overview instead
  // of rendering an empty page.
  const aba = abas.find(({ valor }) => valor === escolha.aba)?.valor ?? 'visao'
  // The tab is spread last, so a filter cannot override it. Asking for 'avisos' with area x yields
  // the parameters area = x and aba = avisos.
  const irPara = (aba: Aba, filtros: Record<string, string> = {}) => trocar(comParametros({ ...filtros, aba }))

  // History is decided first because it does not use the configuration: it still opens when that
  // read is loading or has failed. The remaining tabs wait for it, with the error tested before
  // loading. The senders tab adds a check of its own, showing an explanation to administrators who
  // do not manage the whole company, since those accounts serve all of them.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Central de Comunicação"
        subtitulo="Tudo o que o sistema manda por e-mail e WhatsApp: de quem sai, para quem vai e o que aconteceu."
      />
      <Segmentos rotulo="O que mostrar" opcoes={abas} valor={aba} aoMudar={nova => escolher({ aba: nova })} />
      {aba === 'historico' ? (
        <AbaDoHistorico areas="todas" />
      ) : central.erro ? (
        <Aviso gravidade="impede">{central.erro}</Aviso>
      ) : central.carregando ? (
        <Esqueleto linhas={6} altura="h-14" />
      ) : (
        <>
          {aba === 'visao' && (
            <AbaDaVisao
              central={central}
              aoVerHistorico={filtros => irPara('historico', filtros)}
              aoVerAvisos={area => irPara('avisos', { area })}
              aoVerRemetentes={() => irPara('remetentes')}
            />
          )}
          {aba === 'avisos' && <AbaDosAvisos central={central} aoTrocarQuemEnvia={() => irPara('remetentes')} />}
          {aba === 'remetentes' &&
            (administraAEmpresaToda(ator) ? (
              <AbaDosRemetentes central={central} />
            ) : (
              <Aviso gravidade="info">
                Por estas contas saem os avisos de todas as empresas: só as muda quem administra a empresa toda.
              </Aviso>
            ))}
          {aba === 'canais' && <AbaDosCanais central={central} />}
        </>
      )}
    </Pagina>
  )
}

/**
 * The aba property sets the administrator's starting tab and has no effect for anyone else.
 */
export function CentralComunicacaoPage({ aba = 'visao' }: { aba?: Aba }) {
  const { ator } = useAuth()
  // Without a signed-in person there is no role to decide by, so nothing is drawn.
  if (!ator) return null
  if (temPapel(ator, 'Admin')) return <CentralDoAdministrador ator={ator} inicial={aba} />
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Histórico de envios"
        subtitulo="Os e-mails da sua área: o que saiu, para quem e o que falhou."
      />
      <AbaDoHistorico areas={areasDaPessoa(ator)} />
    </Pagina>
  )
}
