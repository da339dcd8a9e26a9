/*
 * Shows the sales leads as a board, a list or a page of numbers, with search, filters,
 * registration and import around them. View, filters and open lead come from hooks tied to the
 * screen's address, and only the two dialogs use local state. The filters decide what useLeads has
 * to read; open and closed leads are then joined, filtered and sorted once, and every view
 * receives that same result. While the reading is incomplete, the page holds back whatever would
 * state something false, such as that no lead was lost.
 */
import { FileUp, Handshake, Plus, SlidersHorizontal } from 'lucide-react'
import { useMemo, useState } from 'react'
import { ETAPAS_DO_FUNIL, type Oportunidade } from '@/cadastro/clientes/lead/tipos'
import { quantidadeComNome } from '@/data/calendario/textos'
import { useHoje } from '@/data/calendario/useHoje'
import { juntarClasses } from '@/data/texto/basico'
import { AlertaRecolhivel } from '@/data/ui/avisos/AlertaRecolhivel'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { CampoDeFiltro, FiltrosDaLista } from '@/data/ui/listas/filtros'
import { opcoesDosValores } from '@/data/ui/listas/opcoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, Painel, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import { leadsParados } from './agenda'
import { filtrarLeads, filtrosDaUrl, ordenarLeads } from './filtros'
import { JanelaDeImportarLeads } from './importar/JanelaDeImportarLeads'
import { LEAD_NOVO, PainelDoLead } from './painel/PainelDoLead'
import { JanelaDasChances } from './tela/JanelaDasChances'
import { ListaDeLeads } from './tela/ListaDeLeads'
import { Numeros } from './tela/Numeros'
import { Quadro } from './tela/Quadro'
import { useLeads } from './useLeads'

/**
 * The keys are the values that vista takes, also in links such as vista=lista, so renaming one
 * breaks those links.
 */
const VISTAS = { quadro: 'Quadro', lista: 'Lista', painel: 'Agenda e números' }

/**
 * Has no entry for open leads: they are the default, stored as an empty value and labelled in the
 * filter itself.
 */
const SITUACOES = { ganhas: 'Ganhos', perdidas: 'Perdidos', todas: 'Todos' }

// Os nomes com que outras telas e os links guardados pedem uma lista.
const SEM_FILTROS = { resp: '', origem: '', seg: '', etapa: '', situacao: '', vencida: '', janela: '', de: '', ate: '' }

interface PropsDoAtalho {
  ligado: boolean
  aoMudar: (ligado: boolean) => void
  children: string
}

/**
 * A button that stays pressed. It keeps no state: it asks for the opposite of ligado and waits for
 * the parent to pass the new value.
 */
const Atalho = ({ ligado, aoMudar, children }: PropsDoAtalho) => (
  <Botao
    variante="secundario"
    aria-pressed={ligado}
    onClick={() => aoMudar(!ligado)}
    className={juntarClasses(ligado && 'border-marca-500 bg-marca-50 text-marca-800')}
  >
    {children}
  </Botao>
)

export function VendasPage() {
  const { ator } = useAuth()
  const hoje = useHoje()
  const [endereco, trocarEndereco] = useParametrosDaUrl()
  const [vista, setVista] = useVistaDaTela('vista', VISTAS)
  // The search is kept apart from the other filters, so clearing them with SEM_FILTROS does not
  // erase what was typed.
  const [{ q }, buscar] = useFiltrosDaTela({ q: '' })
  // The two ends of the period are always written together by the date fields. Choosing only de
  // fills ate with today; choosing only ate, say the 20th, fills de with the 1st of that month;
  // emptying either one empties both.
  const [escolhidos, filtrar] = useFiltrosDaTela(SEM_FILTROS)
  // Besides opening the dialog, this changes what is read below. The dialog itself appears only
  // after leads and clients have finished loading, so there can be a wait after the click.
  const [importando, setImportando] = useState(false)
  // Turned on only by the button in the numbers view, which requires the Admin role and cfgLida,
  // so the dialog does not open over a configuration still being read.
  const [comChances, setComChances] = useState(false)

  // Translates the raw strings of the address into the filters that the lead functions understand;
  // the view takes part because it influences the result.
  const pedidos = useMemo(() => filtrosDaUrl(new URLSearchParams({ ...escolhidos, q }), vista), [escolhidos, q, vista])
  // Os números são de tudo o que houve; a situação só escolhe o que a lista mostra.
  const filtros = useMemo(
    () => (vista === 'painel' ? { ...pedidos, situacao: 'todas' as const } : pedidos),
    [pedidos, vista],
  )
  // True when the open leads are not enough: during an import, in the numbers view, which forces
  // todas, or when the list asks for closed ones. In the remaining cases the page works with the
  // open leads alone.
  const crm = useLeads(importando || filtros.situacao !== 'abertas')
  // crm is also kept whole, because the lead panel and the import dialog receive it and so share
  // this reading instead of starting their own.
  const { abertas, fechadas, carregando, erro, cfg, cfgLida } = crm
  const leads = useMemo(() => [...abertas, ...fechadas], [abertas, fechadas])
  // The next action with the earliest date comes first. hoje is among the dependencies because
  // filtering and sorting both use it, so the result is redone when the day changes.
  const visiveis = useMemo(
    () => ordenarLeads(filtrarLeads(leads, filtros, hoje), 'proximaAcao', 'crescente', hoje),
    [leads, filtros, hoje],
  )

  // The open lead lives in the address, so a link can lead straight to it and it survives a change
  // of view or filter.
  const leadAberto = endereco.get('lead')
  // With replace a caller can swap the current history entry instead of adding one, which spares
  // the user an extra step when going back.
  const abrir = (lead: string, opcoes?: { replace: boolean }) => trocarEndereco(comParametros({ lead }), opcoes)
  // An empty value counts as no lead, which removes the panel.
  const fechar = () => trocarEndereco(comParametros({ lead: '' }))
  // Builds the filters whose options come from the data. The options are taken from all the leads
  // read, not from the visible ones; otherwise choosing one person would make the others vanish
  // from the menu.
  const filtro = (chave: 'resp' | 'origem' | 'seg', rotulo: string, de: (lead: Oportunidade) => unknown) => ({
    rotulo,
    valor: escolhidos[chave],
    // The computed key changes this filter alone and leaves the others as they are.
    aoMudar: (valor: string) => filtrar({ [chave]: valor }),
    opcoes: opcoesDosValores(leads, de),
  })
  // False while there is no ator, so the registration buttons stay out until the session is known.
  const podeCadastrar = !!ator && atorPode(ator, 'inserir')
  const botaoDeImportar = (
    <Botao variante="secundario" icone={<FileUp aria-hidden size={16} />} onClick={() => setImportando(true)}>
      Importar planilha
    </Botao>
  )
  // A new lead uses the same address parameter with a reserved value, so a single panel serves
  // both registering and editing.
  const botaoDeNovo = (
    <Botao icone={<Plus aria-hidden size={16} />} onClick={() => abrir(LEAD_NOVO)}>
      Novo lead
    </Botao>
  )
  // Becomes false for those who cannot register, and React draws nothing for it in either of the
  // two places that use it.
  const acoes = podeCadastrar && (
    <>
      {botaoDeImportar}
      {botaoDeNovo}
    </>
  )
  // The list may show the rows it already has while others arrive, so it waits only when nothing
  // is visible; the numbers wait for the complete reading. With three visible leads and carregando
  // on, the list shows the three and the numbers view shows a skeleton.
  const naLista = vista === 'lista'
  // Os abertos chegam antes: só com eles, os números diriam que nada se ganhou nem se perdeu.
  const porLer = carregando && (vista === 'painel' || (naLista && !visiveis.length))
  // Having nothing to show is not enough: a search or a filter in use means the user is looking
  // for something, so the filters must stay on screen to be changed or cleared.
  const semLeads = !carregando && !leads.length && !q && Object.values(escolhidos).every(valor => !valor)
  // Na lista ficam os filtros: é lá que se procura o que já fechou.
  const convidaAComecar = semLeads && !naLista

  // The order of the cases matters: an error replaces everything, then comes the skeleton while no
  // lead has arrived, then the invitation, and only then the filters and views. The title gives up
  // its buttons when the invitation shows them, so they never appear twice.
  return (
    <Pagina>
      <TituloDaPagina
        subtitulo="Cada empresa que pode virar cliente, do primeiro contato ao contrato."
        acoes={!convidaAComecar && acoes}
      />
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os leads')} />
      ) : (
        <>
          <Segmentos rotulo="Ver" valor={vista} opcoes={VISTAS} aoMudar={setVista} />
          {carregando && !leads.length ? (
            <Esqueleto linhas={8} altura="h-12" />
          ) : convidaAComecar ? (
            <Painel>
              <Vazio
                icone={<Handshake />}
                titulo="Nenhum lead em aberto"
                dica="Cadastre a próxima empresa que pedir um orçamento, ou traga a sua lista de uma planilha."
                acao={acoes}
              />
            </Painel>
          ) : (
            <>
              <FiltrosDaLista
                busca={
                  <CaixaDeBusca
                    valor={q}
                    aoMudar={texto => buscar({ q: texto })}
                    placeholder="Empresa, contato, telefone ou CNPJ…"
                  />
                }
                filtros={[
                  filtro('resp', 'Responsável', ({ responsavel }) => responsavel),
                  ...(naLista
                    ? [
                        {
                          rotulo: 'Situação',
                          valor: escolhidos.situacao,
                          // Offered only in the list, since the numbers view replaces this choice
                          // with todas. Choosing a closed situation also makes useLeads read more.
                          aoMudar: (situacao: string) => filtrar({ situacao }),
                          opcoes: SITUACOES,
                          todos: 'Em aberto',
                          ordenar: false,
                        },
                      ]
                    : []),
                  // Quem vem da lista com uma etapa escolhida precisa ver por que o resto não aparece.
                  ...(naLista || filtros.etapa
                    ? [
                        {
                          rotulo: 'Etapa',
                          valor: escolhidos.etapa,
                          // Outside the list this filter shows up only while a stage is in force,
                          // so clearing it there also removes the control.
                          aoMudar: (etapa: string) => filtrar({ etapa }),
                          opcoes: ETAPAS_DO_FUNIL,
                          todos: 'Todas',
                          ordenar: false,
                        },
                      ]
                    : []),
                  filtro('origem', 'Origem', ({ origem }) => origem),
                  filtro('seg', 'Segmento', ({ segmento }) => segmento),
                ]}
                mostrando={visiveis.length}
                total={leads.length}
                nomeDoItem={['lead', 'leads']}
                aoLimpar={() => filtrar(SEM_FILTROS)}
                maisEmUso={!!(escolhidos.vencida || escolhidos.janela || filtros.de)}
                mais={
                  <>
                    <Atalho ligado={filtros.soComAcaoVencida} aoMudar={sim => filtrar({ vencida: sim ? '1' : '' })}>
                      Ação vencida ou de hoje
                    </Atalho>
                    <Atalho ligado={filtros.soJanelaAberta} aoMudar={sim => filtrar({ janela: sim ? '1' : '' })}>
                      Concorrente vencendo
                    </Atalho>
                    {/* O período só vale inteiro: a ponta que falta se completa sozinha. */}
                    <CampoDeFiltro nome="Aberto de">
                      <CampoData
                        value={escolhidos.de}
                        max={escolhidos.ate || hoje}
                        aoCompletar={de => filtrar({ de, ate: de && (escolhidos.ate || hoje) })}
                      />
                    </CampoDeFiltro>
                    <CampoDeFiltro nome="Até">
                      <CampoData
                        value={escolhidos.ate}
                        min={escolhidos.de}
                        aoCompletar={ate => filtrar({ ate, de: ate && (escolhidos.de || `${ate.slice(0, 7)}-01`) })}
                      />
                    </CampoDeFiltro>
                  </>
                }
              />
              {vista === 'quadro' && <Parados leads={visiveis} hoje={hoje} aoAbrir={abrir} />}
              {vista === 'quadro' && (
                <Quadro
                  leads={visiveis}
                  hoje={hoje}
                  aoAbrir={abrir}
                  aoVerNaLista={etapa => trocarEndereco(comParametros({ vista: 'lista', etapa }))}
                />
              )}
              {porLer && <Esqueleto linhas={8} altura="h-12" />}
              {naLista && !porLer && <ListaDeLeads leads={visiveis} hoje={hoje} aoAbrir={abrir} semLeads={semLeads} />}
              {vista === 'painel' && !porLer && (
                <Numeros
                  leads={visiveis}
                  cfg={cfg}
                  hoje={hoje}
                  aoAbrir={abrir}
                  ajustarChances={
                    ator &&
                    cfgLida &&
                    temPapel(ator, 'Admin') && (
                      <Botao
                        variante="escritorio"
                        icone={<SlidersHorizontal aria-hidden size={14} />}
                        onClick={() => setComChances(true)}
                      >
                        Chance de cada etapa
                      </Botao>
                    )
                  }
                />
              )}
            </>
          )}
        </>
      )}
      {leadAberto && <PainelDoLead id={leadAberto} crm={crm} aoAbrir={abrir} aoFechar={fechar} />}
      {importando && !carregando && !crm.clientesCarregando && (
        <JanelaDeImportarLeads crm={crm} hoje={hoje} aoFechar={() => setImportando(false)} />
      )}
      {comChances && <JanelaDasChances cfg={cfg} aoFechar={() => setComChances(false)} />}
    </Pagina>
  )
}

/**
 * Warns about stalled leads above the board.
 */
function Parados({
  leads,
  hoje,
  aoAbrir,
}: {
  /**
   * Receives the leads already filtered, so the alert follows the search and filters in use and
   * its count may be lower than the total stalled.
   */
  leads: readonly Oportunidade[]
  hoje: string
  aoAbrir: (id: string) => void
}) {
  // Each result pairs the lead, in o, with the reason shown under its name.
  const parados = leadsParados(leads, hoje)
  // With no stalled lead the alert disappears altogether instead of showing a count of zero.
  if (!parados.length) return null
  return (
    <AlertaRecolhivel titulo={`${quantidadeComNome(parados.length, 'lead parado', 'leads parados')}`}>
      <ul className="flex max-h-72 flex-col gap-2 overflow-y-auto">
        {parados.map(({ o, motivo }) => (
          <li key={o.id}>
            <button
              type="button"
              onClick={() => aoAbrir(o.id)}
              className="text-left font-medium text-marca-700 hover:underline max-sm:py-1.5"
            >
              {o.nome}
            </button>
            <span className="block text-slate-600">{motivo}</span>
          </li>
        ))}
      </ul>
    </AlertaRecolhivel>
  )
}
