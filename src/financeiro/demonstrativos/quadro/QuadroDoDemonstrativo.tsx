/*
 * Puts together the whole screen of a DRE or DFC: filters, warnings, table and ways out. The
 * address holds the filters; they are read from it on each render, feed useDemonstrativo, and
 * every change is written back to it. The resulting tree is flattened into the visible rows, which
 * both the table and the printed or e-mailed paper use. Only the rows opened or closed by hand
 * live in local state.
 */
import { type ReactNode, useState } from 'react'
import { useSearchParams } from 'react-router'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { OutrasAcoes } from '@/data/ui/pagina/OutrasAcoes'
import { AvisoDeParteDosClientes } from '../../AvisoDeParteDosClientes'
import { AvisoSemEmpresa } from '../../AvisoSemEmpresa'
import { papelDemonstrativoGerencial } from '../../papeis/papelDemonstrativoGerencial'
import { useVeOGrupoInteiro } from '../../useVeOGrupoInteiro'
import { EnviarRelatorioPorEmail } from '../enviar/EnviarRelatorioPorEmail'
import { achatarLinhas } from '../motor/linhas'
import { colunasParaCsv, linhasParaCsv } from '../motor/linhasParaCsv'
import type { FiltrosDoDemonstrativo, LinhaDoDemonstrativo, TipoDeDemonstrativo } from '../motor/tipos'
import { BotaoDeImprimir, exportarPlanilha, SEM_DADOS_NO_PERIODO } from '../SaidasDoRelatorio'
import { useCadastrosDosRelatorios } from '../useCadastrosDosRelatorios'
import { BarraDoDemonstrativo } from './BarraDoDemonstrativo'
import { Avisos, CaixaDoAviso } from './CaixaDoAviso'
import { filtrosParaUrl, lerFiltros, temOrcado } from './filtros'
import { resumoDosFiltros } from './resumoDosFiltros'
import { TabelaDoDemonstrativo } from './TabelaDoDemonstrativo'
import { useDemonstrativo } from './useDemonstrativo'
import { VisoesSalvas } from './VisoesSalvas'

const PAPEIS = {
  dre: { titulo: 'DRE gerencial', relatorio: 'dre-gerencial', exportado: 'DRE exportada!' },
  dfc: { titulo: 'DFC gerencial', relatorio: 'dfc-gerencial', exportado: 'DFC exportado!' },
} as const

/** O que a pessoa abriu ou fechou à mão vale até ela escolher outro nível. */
function useAbertura(nivelPedido: number) {
  // Keeps the level for which the choices were made next to the choices, so that a change of level
  // can be noticed.
  const [aMao, setAMao] = useState({ nivel: nivelPedido, abertas: new Map<string, boolean>() })
  // Setting state during render makes React redo this component before showing it, so the old
  // choices do not flash on screen. The comparison is what stops it from looping: after the update
  // both levels are equal.
  if (aMao.nivel !== nivelPedido) setAMao({ nivel: nivelPedido, abertas: new Map() })
  // A choice made by hand wins, even when it is false, because only undefined falls through to the
  // level. With nivelPedido 2, the rows at levels 0 and 1 start open and those at 2 start closed.
  const estaAberta = ({ id }: LinhaDoDemonstrativo, nivel: number) => aMao.abertas.get(id) ?? nivel < nivelPedido
  // Stores the opposite of what the row shows now, whether that came from the level or from an
  // earlier click. The Map is copied because changing the old one in place would alter the current
  // state.
  const alternar = (linha: LinhaDoDemonstrativo) =>
    setAMao({ ...aMao, abertas: new Map(aMao.abertas).set(linha.id, !estaAberta(linha, linha.nivel)) })
  return { estaAberta, alternar }
}

interface Props {
  tipo: TipoDeDemonstrativo
  /** As da tela, na mesma linha das saídas. */
  abas: ReactNode
}

export function QuadroDoDemonstrativo({ tipo, abas }: Props) {
  const [busca, setBusca] = useSearchParams()
  const filtros = lerFiltros(busca, tipo)
  // Replaces the current history entry, so the back button leaves the screen instead of undoing
  // filters one by one.
  const aplicar = (params: Record<string, string>) => setBusca(params, { replace: true })
  // Do endereço, e não do desenho: dois toques seguidos não esperam a tabela se refazer.
  const mudar = (mudanca: Partial<FiltrosDoDemonstrativo>) =>
    aplicar(filtrosParaUrl({ ...lerFiltros(new URLSearchParams(location.search), tipo), ...mudanca }, tipo))

  const cadastros = useCadastrosDosRelatorios()
  const grupoInteiro = useVeOGrupoInteiro()
  // What remains in leitura goes to AguardarLeitura, which surrounds the warnings and the table
  // but not the filter bar; the bar can be used while the entries load.
  const { demonstrativo, registros, semFolha, ...leitura } = useDemonstrativo(tipo, filtros, cadastros)
  const abertura = useAbertura(filtros.nivel)
  // Depends on both the open rows and the zeros filter, so the paper made by html follows what is
  // open on screen.
  const linhas = achatarLinhas(demonstrativo?.linhas ?? [], { aberta: abertura.estaAberta, zeros: filtros.zeros })
  // The filters may still ask for an analysis that the current view does not support. Horizontal
  // analysis needs time on the columns, and the budget needs temOrcado; the choice itself stays in
  // the address and takes effect again when the view allows it.
  const mostrar = {
    av: filtros.av,
    ah: filtros.ah && filtros.eixo === 'tempo',
    orcado: filtros.orcado && temOrcado(filtros),
  }
  const { titulo, relatorio, exportado } = PAPEIS[tipo]
  const recorte = resumoDosFiltros(filtros, cadastros, registros.contas)
  // True while there is no demonstrativo as well as when it has no columns. Printing, e-mail and
  // export share it, and the non-null assertions in html and planilha depend on it.
  const disabled = !demonstrativo?.colunas.length
  // The budget covers the whole group, so the note beside it is needed when the person sees only
  // part of the group or has narrowed the escopo.
  const soUmaParte = !grupoInteiro || filtros.escopo !== 'todos'

  // A function, so the paper is only built when a button asks for it, with the rows and filters of
  // the latest render.
  const html = () =>
    papelDemonstrativoGerencial({
      demonstrativo: demonstrativo!,
      linhas,
      mostrar,
      filtros: recorte,
      marca: cadastros.marca,
      titulo,
      relatorio,
    })
  // Receives the whole demonstrativo, unlike the paper, which gets the flattened rows. The file
  // name carries the tipo in capitals and both ends of the period.
  const planilha = () => ({
    linhas: linhasParaCsv(demonstrativo!, mostrar),
    colunas: colunasParaCsv(demonstrativo!, mostrar),
    nome: `${tipo.toUpperCase()}_gerencial_${filtros.de}_a_${filtros.ate}`,
  })

  return (
    <>
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
        {abas}
        <div className="flex flex-wrap gap-2">
          <OutrasAcoes>
            <VisoesSalvas tipo={tipo} filtros={filtros} aoAbrir={aplicar} />
            <BotaoDeExportar
              exportar={() => exportarPlanilha(planilha())}
              feito={exportado}
              vazio={SEM_DADOS_NO_PERIODO}
              disabled={disabled}
            />
            <EnviarRelatorioPorEmail relatorio={relatorio} recorte={recorte} html={html} disabled={disabled} />
            <BotaoDeImprimir html={html} disabled={disabled} />
          </OutrasAcoes>
        </div>
      </div>
      <BarraDoDemonstrativo
        tipo={tipo}
        filtros={filtros}
        mudar={mudar}
        aplicar={aplicar}
        listas={cadastros.listas}
        contas={registros.contas}
      />
      <AguardarLeitura leitura={leitura} oQue="os lançamentos">
        <AvisoDeParteDosClientes />
        <AvisoSemEmpresa faturas={registros.faturas} despesas={registros.despesas} contratos={cadastros.contratos} />
        {semFolha && <CaixaDoAviso texto={semFolha} tamanho="grande" />}
        {mostrar.orcado && soUmaParte && (
          <Aviso gravidade="info">O orçado é do grupo inteiro; o realizado ao lado dele é só o deste recorte.</Aviso>
        )}
        {demonstrativo && !disabled ? (
          <TabelaDoDemonstrativo
            titulo={titulo}
            demonstrativo={demonstrativo}
            linhas={linhas}
            mostrar={mostrar}
            {...abertura}
            nomeDe={cadastros.nomeDe}
          />
        ) : (
          <Aviso>O período começa depois de terminar. Confira as datas.</Aviso>
        )}
        <Avisos periodo={filtros} avisos={demonstrativo?.avisos.filter(aviso => aviso !== semFolha) ?? []} />
      </AguardarLeitura>
    </>
  )
}
