import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, type Mes, type Periodo, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import { livreDoOutroContrato } from '@/escalas/jornada/jornadaPorData'
import { diaEmQueFoiCriada, diaEmQueFoiEncerrada, lotacaoEmVigor, saidasDoContrato } from '@/escalas/jornada/lotacao'
import { SEM_FIM, semOsDiasEncerrada } from '@/escalas/jornada/lotacoesVividas'
import type { Lotacao } from '@/escalas/tipos'
import type { FrequenciaDaPessoa } from './frequenciaDaPessoa'

/** Desde que dia vale cada mudança de antes de a lotação nascer. A do próprio dia dela não fala dos outros. */
const mudancasDeAntes = ({ anteriores = [], jornadasAnteriores = [] }: Lotacao, desde: Dia, criada: Dia): Dia[] =>
  [...anteriores, ...jornadasAnteriores].flatMap(({ ate }) => {
    const dia = somarDias(ate, 1)
    return ate >= desde && dia < criada ? dia : []
  })

/**
 * Os dias do mês em que a pessoa não tinha lotação, nem se sabe que a esperassem, como quem está no escritório. A que veio depois também
 * fala deles, porque muitas vezes só se registra com a pessoa já no posto: que já lá estava, dizem-no as batidas, ou uma mudança com data
 * de antes. Se não teve outra, essa mudança diz que já tinha escala também antes dela.
 */
export function diasSemLotacao(
  lotacoes: readonly Lotacao[],
  mes: Mes,
  diasBatidos: () => readonly Dia[],
): readonly Periodo[] {
  const [primeiro, ultimo] = [`${mes}-01`, ultimoDiaDoMes(mes)]
  const semLotacao: Periodo[] = []
  /** O dia em que já não tinha nenhuma. */
  let livreEm = ''
  const deEmpregado = lotacoes
    .flatMap(semOsDiasEncerrada)
    .filter(({ tipoJornada }) => tipoJornada && !ehFreelancer({ tipoJornada }))
    .map(lotacao => ({ lotacao, criada: diaEmQueFoiCriada(lotacao) }))
    .sort((a, b) => compararTexto(a.criada, b.criada))
  for (const { lotacao, criada } of deEmpregado) {
    livreEm = [livreEm, livreDoOutroContrato(lotacao)].sort().at(-1)!
    const de = livreEm > primeiro ? livreEm : primeiro
    const mudancas = mudancasDeAntes(lotacao, livreEm, criada)
    if (de < criada && de <= ultimo && (livreEm || !mudancas.length)) {
      // No dia em que a lotação acabou, ainda se pode ter trabalhado nela.
      const jaVinha = diasBatidos().filter(dia => dia >= de && dia > livreEm)
      const ate = [ultimo, ...[criada, ...mudancas, ...jaVinha].map(dia => somarDias(dia, -1))].sort()[0]!
      if (de <= ate) semLotacao.push({ de, ate })
    }
    const acabou = (!lotacaoEmVigor(lotacao) && diaEmQueFoiEncerrada(lotacao)) || SEM_FIM
    if (acabou > livreEm) livreEm = acabou
  }
  return semLotacao
}

/**
 * Os dias do mês em que quem deixou um posto ainda não tinha outro, e não veio: não dão vale nenhum. Antes do primeiro do contrato estava
 * talvez no escritório, ou já nesse posto, que só depois se registrou; e de quem não batia o ponto não se sabe.
 */
export function diasEntrePostos(
  { freq, escalaInfo, meusPontos }: Pick<FrequenciaDaPessoa, 'freq' | 'escalaInfo' | 'meusPontos'>,
  lotacoes: readonly Lotacao[] = [],
): Dia[] {
  const { semLotacao = [], pontoDesde = '', admissao } = escalaInfo
  const [primeiraSaida] = saidasDoContrato(lotacoes, admissao).sort()
  if (!semLotacao.length || !primeiraSaida || meusPontos.every(({ desconsiderada }) => desconsiderada)) return []
  const livre = (dia: Dia) =>
    dia >= primeiraSaida && dia >= pontoDesde && semLotacao.some(({ de, ate }) => de <= dia && dia <= ate)
  return freq.dias.flatMap(({ data, status }) => (status === 'neutro' && livre(data) ? data : []))
}
