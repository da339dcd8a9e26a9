/*
 * Sums up the counted lines of a count in indicators and lists them in a table. One cost function,
 * made from the balances of the register, feeds both the total and the rows, so they value an item
 * alike. The chosen view changes the table and leaves the indicators as they are.
 */
import { useState } from 'react'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useAuth } from '@/sessao/contexto'
import { podeVerValoresDoAlmox } from '../dados/podeVerValoresDoAlmox'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import { dinheiroDoAlmox } from '../itens/textosDoItem'
import type { LinhaDaContagem } from '../tiposDoMaterial'
import { type CustoDoItem, estaContada, resumoDasDiferencas } from './contagens'
import { TabelaDeDiferencas } from './TabelaDeDiferencas'

/**
 * Takes the register first and the item later, so the result can be handed on as a plain function
 * of the item id.
 */
export const custoNoCadastro =
  ({ saldos }: Pick<CadastroDoAlmox, 'saldos'>): CustoDoItem =>
  itemId => {
    const custo = saldos.get(itemId)?.custoMedioCentavos
    // Anything but a whole number of cents becomes null, meaning no known cost: a missing balance
    // gives null, while a cost of 0 stays 0.
    return Number.isInteger(custo) ? custo! : null
  }

const VISTAS = { diferentes: 'Com diferença', contadas: 'Todas as contadas' }

interface Props {
  linhas: readonly LinhaDaContagem[]
  cadastro: CadastroDoAlmox
}

export function Diferencas({ linhas, cadastro }: Props) {
  const { ator } = useAuth()
  const [vista, setVista] = useState<keyof typeof VISTAS>('diferentes')
  const veValores = podeVerValoresDoAlmox(ator)
  const custoDoItem = custoNoCadastro(cadastro)
  // Uncounted lines are left out before the summary, so they do not pass for shortages.
  const contadas = linhas.filter(estaContada)
  // The value indicator needs both the permission and a total that is not null. In the
  // 'diferentes' view, the table drops lines whose `delta` is 0 or absent.
  const { sobras, faltas, valorCentavos } = resumoDasDiferencas(contadas, custoDoItem)
  return (
    <>
      <Indicadores
        itens={[
          { rotulo: 'Contadas', valor: contadas.length, apoio: `de ${linhas.length}` },
          { rotulo: 'Sobras', valor: sobras, tom: sobras ? 'atencao' : 'neutro' },
          { rotulo: 'Faltas', valor: faltas, tom: faltas ? 'grave' : 'neutro' },
          ...(veValores && valorCentavos !== null
            ? [{ rotulo: 'Valor das diferenças', valor: dinheiroDoAlmox(valorCentavos) }]
            : []),
        ]}
      />
      <Segmentos rotulo="Linhas" valor={vista} opcoes={VISTAS} aoMudar={setVista} />
      <TabelaDeDiferencas
        linhas={vista === 'contadas' ? contadas : contadas.filter(({ delta }) => delta)}
        itensPorId={cadastro.itensPorId}
        veValores={veValores}
        custoDoItem={custoDoItem}
      />
    </>
  )
}
