/*
 * Lists today's supervision routes with what is missing in each. The card gathers routes,
 * executions, absences and staff, waits until the combined reading is complete, and hands
 * everything to linhasDaSupervisao, which returns lines already worded, toned and sorted. What
 * remains here is counting for title and footer, choosing the card's tone and showing one window
 * of the list.
 */
import { onde } from '@nuvem/cliente/banco'
import { MapPinned } from 'lucide-react'
import type { Ocorrencia } from '@/afastamentos/tipos'
import { lerExecucaoVisita, lerRotaDeVisita } from '@/campo/visitar/leitura'
import { somarDias } from '@/data/calendario/dias'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { ausenciasDaFrequencia } from '@/escalas/agenda/rotulosDeAusencia'
import { buscasDoPonto } from '@/escalas/batidas/registrosDoPonto'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import { leituraDosCadastros, usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDeTudoCerto, LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { linhasDaSupervisao, TERMINADA } from './linhasDaSupervisao'

const TITULO = 'Rotas de supervisão hoje'
const ATALHO = { para: '/app/visitas', texto: 'abrir as visitas' }

export function CartaoRotasDeSupervisao() {
  const painel = usePainel()
  const { hoje, agora, postos, escalas, postoNaEmpresa } = painel
  const rotas = useColecaoConferida('rotas_visitas')
  // Starts one day back because a route begun yesterday may still be running: with hoje at
  // 2026-03-10, executions dated 2026-03-09 onwards are read.
  const execucoes = useColecaoConferida('visitas_execucoes', onde('data', '>=', somarDias(hoje, -1)))
  // One description of the day's absences yields the filters for the three collections below, so
  // they all cover the same single day.
  const ausencias = buscasDoPonto({ de: hoje, ate: hoje })
  const ocorrencias = useColecaoConferida<Ocorrencia>(
    'ocorrencias_do_ponto',
    ...ausencias.ocorrencias.filtros.map(filtro => onde(...filtro)),
  )
  const ferias = useColecaoConferida('ferias', ...ausencias.ferias.filtros.map(filtro => onde(...filtro)))
  const ajustes = useColecaoConferida<AjusteDeFrequencia>(
    'frequencia_ajustes',
    ...ausencias.ajustes.filtros.map(filtro => onde(...filtro)),
  )
  const equipe = useColecaoConferida('funcionarios_quadro')
  // The readings are judged together. Without the absences, for instance, a route whose supervisor
  // is away would be shown as merely not started.
  const estado = estadoDasLeituras(rotas, execucoes, ocorrencias, ferias, ajustes, equipe, leituraDosCadastros(painel))
  const lidas = postos && !estado.erro && !estado.carregando
  // An empty list stands in until everything is read, because the window hook below needs a length
  // on every render.
  const linhas = lidas
    ? linhasDaSupervisao({
        rotas: rotas.data.map(rota => lerRotaDeVisita(rota, rota.id)),
        execucoes: execucoes.data.map(execucao => lerExecucaoVisita(execucao, execucao.id)),
        postos,
        ausencias: {
          ocorrencias: [...ocorrencias.data, ...ausenciasDaFrequencia(ajustes.data)],
          ferias: ferias.data,
          funcionarios: equipe.data,
          lotacoes: escalas,
        },
        hoje,
        agora,
        naEmpresa: postoNaEmpresa,
      })
    : []
  // Has to run before the early returns: React requires the same hooks in the same order on each
  // render.
  const janela = useJanelaDaLista(linhas.length)
  if (!lidas)
    return (
      <CartaoSemLeitura
        titulo={TITULO}
        icone={<MapPinned />}
        leitura={estado}
        motivo="não consegui ler as rotas agora"
      />
    )
  // Reached only after a complete reading, so an empty list really means that no route is
  // expected.
  if (!linhas.length)
    return (
      <MolduraDoCartao titulo={TITULO} icone={<MapPinned />} atalho={ATALHO}>
        <LinhaDeTudoCerto>Nenhuma rota de supervisão prevista para hoje.</LinhaDeTudoCerto>
      </MolduraDoCartao>
    )
  // Counts by weight, not by tone: a route closed without being completed has the "atencao" tone
  // and still counts as finished.
  const terminadas = linhas.filter(({ peso }) => peso === TERMINADA).length
  // Only a route not started after its planned time gets "ruim" in linhasDaSupervisao, so the tone
  // is enough to count them.
  const naoIniciadas = linhas.filter(({ tom }) => tom === 'ruim').length
  return (
    <MolduraDoCartao
      titulo={`${TITULO} · ${terminadas} de ${linhas.length} terminadas`}
      icone={<MapPinned />}
      tom={naoIniciadas ? 'ruim' : linhas.some(({ tom }) => tom === 'atencao') ? 'atencao' : 'neutro'}
      rodape={[
        pluralizar(linhas.length, 'rota', 'rotas'),
        naoIniciadas > 0 &&
          pluralizar(naoIniciadas, 'não iniciada depois da hora prevista', 'não iniciadas depois da hora prevista'),
        'posto completo = chegou, fotos, resumo e assinatura',
      ]
        .filter(Boolean)
        .join(' · ')}
      atalho={ATALHO}
    >
      {linhas.slice(janela.inicio, janela.fim).map(({ id, supervisor, texto, tom }) => (
        <LinhaDoCartao key={id} tom={tom}>
          <b>{supervisor}</b>
          <TextoApagado> · {texto}</TextoApagado>
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
