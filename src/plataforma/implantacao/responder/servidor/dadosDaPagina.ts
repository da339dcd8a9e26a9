/*
 * Builds what the page receives when a link is opened: progress by area, saved answers, the
 * group's companies and the lists that questions choose from. One search brings the organisation's
 * answers, and progress is counted over all of them, closed areas included. A single test, whether
 * an area is open to this visitor, then decides which answers and lists leave the server.
 */
import type { Banco, Busca } from '@nuvem/servidor/banco'
import { RESPOSTAS_DA_IMPLANTACAO, type RespostaDaPergunta } from '../../colecoes'
import { empresasDoGrupo } from '../../empresasDoGrupo'
import { EMPRESAS_DO_GRUPO } from '../../perguntas/daEmpresa'
import { resumirAreas } from '../../progresso'
import { areaProtegida, perguntaPorId, perguntasDaArea } from '../../questionario'
import { itensParaEscolher } from '../../respostas'
import type { AreaDaImplantacao } from '../../tipos'
import type { DadosDaPagina, RespostaNaPagina } from '../contrato'
import type { LinkAberto } from './link'

export const deQuemSeImplanta = (orgId: string): Busca => ({ filtros: [['orgId', '==', orgId]] })

/** O e-mail de quem respondeu não vai aos outros. */
export const paraAPagina = ({ valor, naoSei, nota, versao, em, por }: RespostaDaPergunta): RespostaNaPagina => ({
  valor,
  naoSei,
  nota,
  versao,
  em,
  porNome: por.nome,
})

export async function dadosDaPagina(
  banco: Banco,
  { destino, link, implantacao, areas }: LinkAberto,
  comSessao: boolean,
): Promise<DadosDaPagina> {
  const guardadas = await banco.buscar<RespostaDaPergunta>(RESPOSTAS_DA_IMPLANTACAO, deQuemSeImplanta(destino.ambiente))
  const respostas = new Map(guardadas.map(resposta => [resposta.perguntaId, resposta]))
  const { setores } = resumirAreas(respostas, implantacao.setores)
  // As listas trazem CPFs: uma que é de área fechada só vai a quem provou o e-mail, ainda que outra área a cite.
  const abre = (area: AreaDaImplantacao) => comSessao || !areaProtegida(area)
  // Only open areas are searched for citations, and each list found is tested again below by its
  // own area. A list cited by two questions appears twice here but ends under one key in the
  // result.
  const citadas = areas
    .filter(abre)
    .flatMap(area => perguntasDaArea(area).flatMap(({ campos }) => campos.flatMap(({ lista }) => lista ?? [])))
    .map(id => perguntaPorId(id))
  return {
    link: link.id,
    empresa: implantacao.orgNome,
    setores: areas.map(id => {
      const { estado, respondidas, obrigatorias, concluidoEm } = setores[id]
      // A closed area still shows its progress, but its respostas go out as an empty object with
      // precisaCodigo true.
      const daArea = abre(id) ? guardadas.filter(({ setor }) => setor === id) : []
      return {
        id,
        progresso: { estado, respondidas, obrigatorias },
        concluidoEm,
        precisaCodigo: !abre(id),
        respostas: Object.fromEntries(daArea.map(resposta => [resposta.perguntaId, paraAPagina(resposta)])),
      }
    }),
    empresas: empresasDoGrupo(respostas.get(EMPRESAS_DO_GRUPO)?.valor),
    listas: Object.fromEntries(
      citadas.flatMap(pergunta =>
        pergunta && abre(pergunta.setor)
          ? [[pergunta.id, itensParaEscolher(pergunta, respostas.get(pergunta.id)?.valor)]]
          : [],
      ),
    ),
  }
}
