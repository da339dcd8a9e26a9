import type { ComDatasDoServidor } from '@nuvem/comum/anteriores'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { mudancasOrdenadas } from '@/folha/contrato/vigenciaContratual'
import { LEMBRADOS_DA_FICHA } from '../lembrados'
import type { Funcionario } from '../tipos'
import { caminhoDaFicha } from './fichas'

interface TrocaDeData {
  de: Dia
  para: Dia
}

/** A mudança do contrato que passou a valer de outro dia: continua a ser a que se registrou naquela hora. */
function dataTrocada(antes: Funcionario, depois: Funcionario): TrocaDeData | null {
  const era = mudancasOrdenadas(antes.vigenciasContratuais).at(-1)
  const agora = mudancasOrdenadas(depois.vigenciasContratuais).at(-1)
  if (!era || !agora || !era.em || era.em !== agora.em || era.aPartirDe === agora.aPartirDe) return null
  return { de: era.aPartirDe, para: agora.aPartirDe }
}

/** Um benefício que mudou nesse mês vale por mês, e não foi com o contrato: não muda de mês com ele. */
function levaOutros({ anteriores = [] }: Funcionario, { de, para }: TrocaDeData): boolean {
  const [mes, fimDoAnterior] = [de.slice(0, 7), somarDias(`${de.slice(0, 7)}-01`, -1)]
  return (
    para.slice(0, 7) !== mes &&
    anteriores.some(({ campo, ate }) => campo in LEMBRADOS_DA_FICHA.porMes && ate === fimDoAnterior)
  )
}

const mudouNoDia = ({ anteriores = [] }: Funcionario, dia: Dia): boolean =>
  anteriores.some(({ campo, ate }) => campo in LEMBRADOS_DA_FICHA.porDia && ate === somarDias(dia, -1))

/** A promoção que afinal valia de outro dia leva a periculosidade que acabou com ela. */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando({ antes, depois }) {
    const troca = antes && depois && dataTrocada(antes, depois)
    return !!troca && mudouNoDia(depois, troca.de)
  },
  executar: ({ ambiente, id, antes }, { banco }) =>
    banco.transacao(async t => {
      const caminho = caminhoDaFicha(ambiente, id)
      const ficha = await t.ler<Funcionario>(caminho)
      // Como está agora: entretanto, a data pode ter mudado outra vez.
      const troca = ficha && dataTrocada(antes!, ficha)
      if (!troca || !mudouNoDia(ficha, troca.de) || levaOutros(ficha, troca)) return
      t.atualizar(caminho, {
        cargo: ficha.cargo,
        valeDesde: troca.para,
        valiaDesde: troca.de,
      } satisfies ComDatasDoServidor<Partial<Funcionario>>)
    }),
})
