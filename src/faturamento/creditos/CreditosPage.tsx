/*
 * Lets the user browse the tax credits withheld by clients, one tab per tax plus a monthly INSS
 * table. The credits and invoices come from one hook; the tab and the two filters narrow the
 * credits, and the panel of the chosen tab receives the result. The monthly tab works from the
 * invoices and contracts instead, so the filters are hidden there. When older invoices were left
 * out of the reading, a notice counts them and offers to load the whole history.
 */
import { useMemo } from 'react'
import { ANTECIPACOES, TRIBUTOS_RETIDOS } from '@/data/base/tributosRetidos'
import { mesBr } from '@/data/calendario/textos'
import { useHoje } from '@/data/calendario/useHoje'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { ListaDoFiltro } from '@/data/ui/listas/filtros'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { AvisoSemEmpresa } from '@/financeiro/AvisoSemEmpresa'
import { ANOS_DA_PRESCRICAO } from './creditosDeRetencao'
import { InssPorMes } from './InssPorMes'
import { PainelDoInss } from './PainelDoInss'
import { PainelPccIrrf } from './PainelPccIrrf'
import { type CreditoComFatura, useCreditos } from './useCreditos'

/**
 * The ids double as filter values: the middle ones come from ANTECIPACOES and must equal the tipo
 * of the credits they list.
 */
const VISTAS = [
  { id: 'inss', nome: 'INSS' },
  ...ANTECIPACOES.map(valor => ({ id: valor, nome: TRIBUTOS_RETIDOS[valor].rotulo })),
  { id: 'meses', nome: 'Por mês' },
] as const

/**
 * Options come from the credits read, so no choice is offered that none of them has. The Map keeps
 * one entry per client id, with the last name seen. The flatMap drops credits without a month, and
 * the reversed text sort puts '2026-10' before '2026-09'.
 */
const opcoesDosFiltros = (creditos: readonly CreditoComFatura[]) => ({
  clientes: [...new Map(creditos.map(um => [um.clienteId, um.clienteNome]))].map(([id, nome]) => ({ id, nome })),
  competencias: [...new Set(creditos.flatMap(({ competencia }) => competencia || []))]
    .sort()
    .reverse()
    .map(id => ({ id, nome: mesBr(id) || id })),
})

export function CreditosPage() {
  const hoje = useHoje()
  const { creditos, faturas, contratos, carregando, erro, desde, deFora, carregarTudo } = useCreditos(hoje)
  const [vista, setVista] = useVistaDaTela('ver', VISTAS)
  // An empty string means no filter on that field.
  const [{ clienteId, competencia }, filtrar] = useFiltrosDaTela({ clienteId: '', competencia: '' })
  const opcoes = useMemo(() => opcoesDosFiltros(creditos), [creditos])
  // A credit without tipo counts as INSS.
  const daVista = useMemo(
    () =>
      creditos.filter(
        um =>
          (um.tipo ?? 'inss') === vista &&
          (!clienteId || um.clienteId === clienteId) &&
          (!competencia || um.competencia === competencia),
      ),
    [creditos, vista, clienteId, competencia],
  )

  // Error and loading come first, so a panel never says there are no credits while the reading is
  // pending or has failed.
  function conteudo() {
    if (erro) return <ErroComTentar mensagem="Não consegui ler as faturas. Recarregue a página." />
    if (carregando) return <Esqueleto linhas={8} altura="h-12" />
    // The cutoff month only matters when invoices were left out. Otherwise '' is passed, and no
    // month compares as earlier than that.
    if (vista === 'meses') return <InssPorMes faturas={faturas} contratos={contratos} desde={deFora ? desde : ''} />
    // The panel gets only the filtered list, so it is told when a filter or unread invoices may be
    // hiding other credits.
    if (vista === 'inss')
      return <PainelDoInss creditos={daVista} podeHaverOutros={!!(clienteId || competencia || deFora)} hoje={hoje} />
    // With 'meses' and 'inss' already handled, vista can only be one of the ANTECIPACOES here.
    return <PainelPccIrrf tipo={vista} creditos={daVista} />
  }

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Créditos de retenção"
        subtitulo={`O que o cliente retém não se perde: o INSS se compensa na DCTFWeb em até ${ANOS_DA_PRESCRICAO} anos, e os demais abatem o tributo do período.`}
      />
      <AvisoSemEmpresa faturas={faturas} contratos={contratos} />
      <div className="flex flex-wrap items-end justify-between gap-3 sm:min-h-15">
        <Segmentos rotulo="Tributo" valor={vista} opcoes={VISTAS} aoMudar={setVista} />
        {vista !== 'meses' && (carregando || creditos.length > 0) && (
          <div data-sem-aviso className="grid grid-cols-2 gap-3 max-sm:w-full">
            <ListaDoFiltro
              rotulo="Cliente"
              valor={clienteId}
              aoMudar={id => filtrar({ clienteId: id })}
              opcoes={opcoes.clientes}
            />
            <ListaDoFiltro
              rotulo="Competência"
              todos="Todas"
              ordenar={false}
              valor={competencia}
              aoMudar={id => filtrar({ competencia: id })}
              opcoes={opcoes.competencias}
            />
          </div>
        )}
      </div>
      {conteudo()}
      {deFora > 0 && (
        <Aviso
          gravidade="info"
          acoes={
            <Botao variante="secundario" onClick={carregarTudo}>
              Carregar o histórico inteiro
            </Botao>
          }
        >
          {pluralizar(deFora, 'fatura paga ou cancelada', 'faturas pagas ou canceladas')}, de antes de {mesBr(desde)},{' '}
          {deFora === 1 ? 'ficou' : 'ficaram'} de fora.
        </Aviso>
      )}
    </Pagina>
  )
}
