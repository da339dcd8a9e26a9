/*
 * Lists the open absences, at the requested posts, of the people tied to them in the month.
 * lerPostosEPessoas supplies posts, assignments and people; each person's records are then read
 * and assessed in turn, and the result is cut to the days the contract charges.
 */
import { passaNosFiltros } from '@nuvem/comum/consulta'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { type Dia, ultimoDiaDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { apurarFaltasDoMes } from '@/ponto/frequencia/apurarFaltasDoMes'
import { faltasEmAberto, type PessoaApurada } from '@/ponto/frequencia/faltas'
import { lerRegistrosDoPonto } from '@/ponto/frequencia/servidor/lerRegistrosDoPonto'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import { cuidaDoFaturamento } from '../../direitos'
import { lerPostosEPessoas, pedidoDaApuracao } from './lerParaMedir'

/** As faltas sem justificativa de quem trabalha nos postos medidos. */
export default funcao({
  entrada: pedidoDaApuracao,
  quem: cuidaDoFaturamento,
  async executar(pedido, contexto) {
    const { banco, ator } = contexto
    const { competencia, postoIds } = pedido
    const { cobrados, postos, lotacoes, funcionarios, dp } = await lerPostosEPessoas(contexto, pedido)
    const periodo = { de: `${competencia}-01`, ate: ultimoDiaDoMes(competencia) }
    const calendarios = calendariosDosPostos(postos, dp)
    const limites = limitesDaPessoa('funcionarios', ator)
    const apuradas: PessoaApurada[] = []
    for (const pessoa of funcionarios) {
      // People arrive here without the caller's limits applied, so they are applied now, before
      // that person's records are read.
      if (!passaNosFiltros(limites, { id: pessoa.id, dados: { ...pessoa } })) continue
      const { pessoas } = apurarFaltasDoMes({
        ...(await lerRegistrosDoPonto(banco, ator.orgId, periodo, pessoa.id)),
        competencia,
        calendarios,
        funcionarios: [pessoa],
        escalas: lotacoes,
        tolerancias: { toleranciaAtrasoMin: dp?.toleranciaAtrasoMin, minutosParaFalta: dp?.minutosParaFalta },
        nosPostos: postoIds,
      })
      apuradas.push(...pessoas)
    }
    // The assessment covers the whole month. If charging starts on the 15th, an absence on the
    // 14th is left out and one on the 15th stays.
    const noContrato = ({ data }: { data: Dia }) => data >= cobrados.de && data <= cobrados.ate
    return { faltas: faltasEmAberto(apuradas, hoje()).filter(noContrato) }
  },
})
