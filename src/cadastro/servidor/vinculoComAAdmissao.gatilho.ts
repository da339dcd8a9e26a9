import type { ComDatasDoServidor } from '@nuvem/comum/anteriores'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { ultimoDiaEmQue } from '@/data/passado/passado'
import type { Funcionario } from '../tipos'
import { ehFreelancer } from '../vinculo'
import { caminhoDaFicha } from './fichas'

/** O primeiro dia em que quem recebia por diária deixou de ser freelancer. */
function contratadaEm(ficha: Funcionario): Dia | null {
  const ultimo = ultimoDiaEmQue(ficha, ehFreelancer)
  return ultimo && somarDias(ultimo, 1)
}

const quantosAcabaram = ({ contratosAnteriores }: Funcionario): number => contratosAnteriores?.length ?? 0

/** O começo do contrato que se adia, ou se antecipa, leva o vínculo e o que mudou com ele: até à véspera, a pessoa recebe por diária. */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) =>
    !!antes &&
    !!depois &&
    ehDiaIso(depois.admissao) &&
    antes.admissao !== depois.admissao &&
    quantosAcabaram(antes) === quantosAcabaram(depois) &&
    contratadaEm(antes) === antes.admissao,
  executar: ({ ambiente, id, antes, depois }, { banco }) =>
    banco.transacao(async t => {
      const caminho = caminhoDaFicha(ambiente, id)
      const ficha = await t.ler<Funcionario>(caminho)
      if (!ficha || !ehDiaIso(ficha.admissao) || quantosAcabaram(ficha) !== quantosAcabaram(depois!)) return
      const era = contratadaEm(ficha)
      // Repetido, ou com a admissão já mudada outra vez, não há o que levar.
      if (era !== antes!.admissao || era === ficha.admissao) return
      t.atualizar(caminho, {
        vinculo: ficha.vinculo,
        valeDesde: ficha.admissao,
        valiaDesde: era,
      } satisfies ComDatasDoServidor<Partial<Funcionario>>)
    }),
})
