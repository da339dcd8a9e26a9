/*
 * Shows the statistics of a chosen period and exports them as two CSV files, one with the summary
 * and one with a row for each document. The chosen option and dates become a periodo, which sets
 * how far back documents are read and which of them count. Documents outside the bin are reduced
 * to summaries and then to estatisticas, which feed both Numeros and the summary export. The
 * document export starts again from the documents themselves, with the same bounds. An invalid
 * period leaves estatisticas null, which hides the numbers and the export menu together.
 */
import { useMemo } from 'react'
import { formatarHoras } from '@/data/calendario/textos'
import { useAgora } from '@/data/calendario/useAgora'
import { BOM_UTF8, celulaCsv, exportarCsv } from '@/data/csv/csv'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { baixar } from '@/data/pdf/entrega'
import { comVirgula, formatarPercentual } from '@/data/texto/numeros'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { ListaDeBarras } from '@/data/ui/graficos/barras'
import { CartaoKpi } from '@/data/ui/graficos/cartoes'
import { PeriodoDeOpcoes } from '@/data/ui/listas/PeriodoRapido'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { OutrasAcoes } from '@/data/ui/pagina/OutrasAcoes'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { estaNaLixeira } from '../../envelope/guarda'
import { inicioDaLista, useDocumentos } from '../../useDocumentos'
import { GraficoDoModulo } from './GraficoDoModulo'
import {
  type EstatisticasDoPeriodo,
  estatisticasDoPeriodo,
  linhasDoResumo,
  linhasDosDocumentos,
  PERIODOS,
  type PeriodoDoRelatorio,
  periodoDoRelatorio,
  pontosDoGrafico,
  resumoParaRelatorio,
} from './relatorio'

/**
 * A number goes through comVirgula before celulaCsv. Cells are later joined with semicolons, so a
 * decimal comma does not split one in two.
 */
const celula = (valor: string | number): string => celulaCsv(typeof valor === 'number' ? comVirgula(valor) : valor)

interface PropsDosNumeros {
  estatisticas: EstatisticasDoPeriodo
  periodo: PeriodoDoRelatorio
}

/**
 * periodo is needed besides estatisticas because the chart spans the first to the last day of the
 * period, including days on which nothing happened.
 */
function Numeros({ estatisticas, periodo }: PropsDosNumeros) {
  // The rate under the concluded count is shown only when enviados exceeds emCurso, that is, when
  // some document has ended. taxaDeConclusao is a fraction, so it is multiplied by 100: with 7
  // sent, 1 in progress and 4 concluded, it is 4 / 6, shown as about 66.7 per cent.
  const { enviados, concluidos, emCurso, recusados, expirados, cancelados, espelho } = estatisticas
  const inteiro = (valor: number) => valor.toLocaleString('pt-BR')
  // If all four values are zero, an empty list is passed to ListaDeBarras instead of four empty
  // bars.
  const doEspelho = [
    { rotulo: 'Concordou', valor: espelho.concordo },
    { rotulo: 'Com ressalvas', valor: espelho.ressalvas },
    { rotulo: 'Não concordou', valor: espelho.naoConcordo },
    { rotulo: 'Sem resposta', valor: espelho.semResposta },
  ]
  return (
    <>
      <div className="grid grid-cols-2 gap-3 lg:grid-cols-4">
        <CartaoKpi rotulo="Enviados" valor={inteiro(enviados)} />
        <CartaoKpi
          rotulo="Concluídos"
          valor={inteiro(concluidos)}
          apoio={
            enviados > emCurso && `${formatarPercentual(estatisticas.taxaDeConclusao * 100, 1)} dos que já acabaram`
          }
        />
        <CartaoKpi rotulo="Em curso" valor={inteiro(emCurso)} />
        <CartaoKpi
          rotulo="Até concluir"
          valor={formatarHoras(estatisticas.medianaHorasAteConcluir)}
          apoio="metade levou menos"
        />
        <CartaoKpi rotulo="Recusados" valor={inteiro(recusados)} />
        <CartaoKpi rotulo="Expirados" valor={inteiro(expirados)} />
        <CartaoKpi rotulo="Cancelados" valor={inteiro(cancelados)} />
      </div>
      <Cartao>
        <CartaoTitulo>Enviados e concluídos</CartaoTitulo>
        <GraficoDoModulo
          pontos={pontosDoGrafico(estatisticas.porDia, periodo.primeiroDia, periodo.ultimoDia)}
          descricao={`Documentos enviados e concluídos: ${periodo.rotulo}`}
        />
      </Cartao>
      <div className="grid items-start gap-4 md:grid-cols-2">
        <Cartao>
          <CartaoTitulo>Por quem enviou</CartaoTitulo>
          <ListaDeBarras
            formatar={inteiro}
            linhas={estatisticas.porRemetente.map(({ nome, enviados, concluidos }) => ({
              rotulo: nome,
              valor: enviados,
              apoio: `${inteiro(concluidos)} ${concluidos === 1 ? 'concluído' : 'concluídos'}`,
            }))}
          />
        </Cartao>
        <Cartao>
          <CartaoTitulo>Por pasta</CartaoTitulo>
          <ListaDeBarras
            formatar={inteiro}
            linhas={estatisticas.porPasta.map(({ pasta, enviados }) => ({ rotulo: pasta, valor: enviados }))}
          />
        </Cartao>
        <Cartao>
          <CartaoTitulo>Motivos de recusa</CartaoTitulo>
          <ListaDeBarras
            formatar={inteiro}
            linhas={estatisticas.motivosDeRecusa.map(({ motivo, vezes }) => ({ rotulo: motivo, valor: vezes }))}
          />
        </Cartao>
        <Cartao>
          <CartaoTitulo>Espelho de ponto</CartaoTitulo>
          <ListaDeBarras formatar={inteiro} linhas={doEspelho.some(({ valor }) => valor) ? doEspelho : []} />
        </Cartao>
      </div>
    </>
  )
}

export function RelatoriosAssinaturasPage() {
  // The clock moves on each minute, so open-ended periods and each document's current situation
  // stay up to date.
  const agoraMs = useAgora(60_000)
  const [chave, setChave] = useVistaDaTela('periodo', PERIODOS)
  const [{ de, ate }, mudar] = useFiltrosDaTela({ de: '', ate: '' })
  const periodo = periodoDoRelatorio(chave, agoraMs, de, ate)
  // When problema is set, the days can be empty strings. Code that uses primeiroDia has to allow
  // for that.
  const { deIso, ateIso, primeiroDia, problema } = periodo
  const inicio = inicioDaLista()
  // Reading goes back beyond the usual start only when the period begins earlier. The days compare
  // as text, and an empty primeiroDia falls back to inicio, so an invalid period does not widen
  // the reading.
  const { data, carregando, erro } = useDocumentos(primeiroDia && primeiroDia < inicio ? primeiroDia : inicio)
  const etiquetas = useCollection('assinaturas_etiquetas')
  // Both the statistics and the document export use this list, so a document in the bin appears in
  // neither.
  const envelopes = useMemo(() => data.filter(envelope => !estaNaLixeira(envelope)), [data])
  // The dependencies are the bounds and problema rather than the periodo object, so a render that
  // leaves them unchanged reuses the result.
  const estatisticas = useMemo(() => {
    const agora = new Date(agoraMs).toISOString()
    const resumos = envelopes.map(envelope => resumoParaRelatorio(envelope, agora))
    return problema ? null : estatisticasDoPeriodo(resumos, deIso, ateIso)
  }, [envelopes, agoraMs, deIso, ateIso, problema])

  // For the current month on 2026-12-10, the summary is named
  // assinaturas-resumo-2026-12-01-2026-12-10.csv.
  const nomeDoArquivo = (oQue: string) => `assinaturas-${oQue}-${primeiroDia}-${periodo.ultimoDia}.csv`
  // Returns true once the file has been handed to baixar, and false if there are no statistics to
  // write.
  function exportarResumo() {
    if (!estatisticas) return false
    const linhas = linhasDoResumo(estatisticas, periodo.rotulo).map(celulas => celulas.map(celula).join(';'))
    // The byte order mark must come first in the text: it lets spreadsheet programs recognise
    // UTF-8 and show accents properly.
    baixar(BOM_UTF8 + linhas.join('\r\n'), nomeDoArquivo('resumo'))
    return true
  }
  // The rows show tag names, so this export is tied to the state of the tag reading. The summary
  // uses no tags and has no such link.
  const exportarDocumentos = useDepoisDeLer(estadoDasLeituras(etiquetas), () => {
    // Documents hold tag ids, and this map turns them into names. An id that is not in it is left
    // out of the row.
    const nomes = new Map(etiquetas.data.map(({ id, nome }) => [id, nome]))
    // envelopes can reach further back than the period, so the bounds are passed along and
    // linhasDosDocumentos leaves out what lies outside.
    return exportarCsv(linhasDosDocumentos(envelopes, deIso, ateIso, agoraMs, nomes), nomeDoArquivo('documentos'))
  })

  return (
    <Pagina>
      <TituloDaPagina
        acoes={
          estatisticas &&
          !carregando &&
          !erro && (
            <OutrasAcoes>
              <BotaoDeExportar exportar={exportarResumo}>Baixar o resumo</BotaoDeExportar>
              <BotaoDeExportar exportar={exportarDocumentos} vazio="Nenhum documento no período.">
                Baixar os documentos
              </BotaoDeExportar>
            </OutrasAcoes>
          )
        }
      />
      <PeriodoDeOpcoes
        valor={chave}
        opcoes={PERIODOS}
        aoMudar={setChave}
        porDatas={{ opcao: 'personalizado', dias: { de, ate }, aoMudar: mudar, problema }}
      />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os documentos')} />}
      {carregando && !erro && <Esqueleto linhas={4} altura="h-20" />}
      {estatisticas && !carregando && !erro && <Numeros estatisticas={estatisticas} periodo={periodo} />}
    </Pagina>
  )
}
