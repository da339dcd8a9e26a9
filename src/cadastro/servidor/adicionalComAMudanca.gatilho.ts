import type { ComDatasDoServidor } from '@nuvem/comum/anteriores'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { mudancasOrdenadas } from '../contrato/vigenciaContratual'
import { ADICIONAIS_DA_FUNCAO } from '../lembrados'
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

const mudaramNoDia = ({ anteriores = [] }: Funcionario, dia: Dia) =>
  ADICIONAIS_DA_FUNCAO.filter(adicional =>
    anteriores.some(({ campo, ate }) => campo === adicional && ate === somarDias(dia, -1)),
  )

/** A promoção que afinal valia de outro dia leva a periculosidade que acabou com ela. */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando({ antes, depois }) {
    const troca = antes && depois && dataTrocada(antes, depois)
    return !!troca && mudaramNoDia(depois, troca.de).length > 0
  },
  executar: ({ ambiente, id, antes }, { banco }) =>
    banco.transacao(async t => {
      const caminho = caminhoDaFicha(ambiente, id)
      const ficha = await t.ler<Funcionario>(caminho)
      // Como está agora: entretanto, a data pode ter mudado outra vez.
      const troca = ficha && dataTrocada(antes!, ficha)
      const mudamDeDia = troca ? mudaramNoDia(ficha, troca.de) : []
      if (!troca || !mudamDeDia.length) return
      t.atualizar(caminho, {
        cargo: ficha.cargo,
        valeDesde: troca.para,
        valiaDesde: troca.de,
        mudamDeDia,
      } satisfies ComDatasDoServidor<Partial<Funcionario>>)
    }),
})
