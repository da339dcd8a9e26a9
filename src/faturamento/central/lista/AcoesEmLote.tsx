import { pluralizar } from '@/data/texto/basico'
import type { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Fatura } from '../../tipos'
import type { Central } from '../useCentral'

interface Props {
  central: Central
  visiveis: readonly Fatura[]
  marcadas: ReturnType<typeof useMarcados>
}

export function AcoesEmLote({ central, visiveis, marcadas }: Props) {
  const escolhidas = marcadas.ids.size ? central.faturas.filter(({ id }) => marcadas.ids.has(id)) : []
  if (!escolhidas.length) return null
  return (
    <div className="flex flex-wrap items-center gap-2">
      <span>{pluralizar(escolhidas.length, 'fatura escolhida', 'faturas escolhidas')}</span>
      <Botao variante="fantasma" onClick={() => marcadas.definir(visiveis.map(({ id }) => id))}>
        Escolher as {visiveis.length}
      </Botao>
    </div>
  )
}
