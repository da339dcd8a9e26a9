import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { mesAnterior, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { SEM_FIM } from '../../jornada/lotacoesVividas'
import type { Posto } from '../../tipos'
import { acertarExtrasDe } from './acertarExtra'

/** O que diz em que dias o posto funciona. */
const DO_EXPEDIENTE = ['status', 'fechaEm', 'fechaNoFeriado', 'uf', 'municipio'] as const

/** O dia da última mudança de cada um. */
const ultimasMudancas = (posto: Posto | null) =>
  DO_EXPEDIENTE.flatMap(campo =>
    (posto?.anteriores ?? []).flatMap(a => (a.campo === campo ? somarDias(a.ate, 1) : [])).slice(-1),
  ).concat(posto?.fechaEm ?? [])

/** O turno marcado para um dia em que o posto deixa de abrir não se paga; se volta a abrir, volta a valer. */
export default gatilho<Posto>({
  colecao: 'postos',
  quando: ({ antes, depois }) =>
    !!antes && !!depois && DO_EXPEDIENTE.some(campo => !iguais(antes[campo] ?? null, depois[campo] ?? null)),
  executar({ ambiente, id, antes, depois, em }, { banco }) {
    // O posto pode ter mudado num dia que já passou, ou corrigir-se como se nunca tivesse mudado, ou sempre tivesse sido assim.
    const mesPassado = `${mesAnterior(diaNoFuso(em).slice(0, 7))}-01`
    const [de = ''] = [mesPassado, ...[antes, depois].flatMap(ultimasMudancas)].sort()
    return acertarExtrasDe(banco, ambiente, { postoId: id }, { de, ate: SEM_FIM }, em)
  },
})
