import { type ComDatasDoServidor, SEMPRE } from '@nuvem/comum/anteriores'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { desdeQuandoVale, naData, ultimoDiaEmQue } from '@/data/passado/passado'
import type { Funcionario } from '../tipos'
import { ehEmpregado, ehFreelancer } from '../vinculo'
import { caminhoDaFicha } from './fichas'

/** O dia de que a ficha diz que vale o contrato dado a um freelancer, quando não é o da admissão; nulo, se não há o que acertar. */
function comecoPorAcertar(ficha: Funcionario): Dia | null {
  const { admissao, contratosAnteriores } = ficha
  const ultimaDiaria = ultimoDiaEmQue(ficha, ehFreelancer)
  if (!ultimaDiaria || !ehDiaIso(admissao)) return null
  const comeco = somarDias(ultimaDiaria, 1)
  // O contrato que um freelancer teve e acabou, ou o estágio que teve antes de ser empregado, não começam com esta admissão.
  const jaAcabou = ultimaDiaria <= (contratosAnteriores?.at(-1)?.desligamentoEm ?? '')
  const eraOutro = ehEmpregado(naData(ficha, comeco)) !== ehEmpregado(ficha)
  // Um dia de antes de a pessoa vir por diária é engano: segui-lo apagava que ela alguma vez o fez.
  const voltou = desdeQuandoVale(ficha, 'vinculo', ultimaDiaria)
  const deAntes = voltou !== SEMPRE && admissao <= voltou
  return comeco === admissao || jaAcabou || eraOutro || deAntes ? null : comeco
}

/** O começo do contrato que se adia, ou se antecipa, leva o vínculo e o que mudou com ele: até à véspera, a pessoa recebe por diária. */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) =>
    !!antes && !!depois && antes.admissao !== depois.admissao && !!comecoPorAcertar(depois),
  executar: ({ ambiente, id }, { banco }) =>
    banco.transacao(async t => {
      const caminho = caminhoDaFicha(ambiente, id)
      const ficha = await t.ler<Funcionario>(caminho)
      const era = ficha && comecoPorAcertar(ficha)
      if (!era) return
      t.atualizar(caminho, {
        vinculo: ficha.vinculo,
        valeDesde: ficha.admissao,
        valiaDesde: era,
      } satisfies ComDatasDoServidor<Partial<Funcionario>>)
    }),
})
