import { mesBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { confirmarInicio } from '../../emitir/confirmarInicio'
import { quantoValem } from '../../emitir/leituraDoAFaturar'
import type { ItemAFaturar } from '../../emitir/tipos'
import type { Central } from '../useCentral'

/** A primeira fatura de quem acabou de chegar: a sugestão, que é o mês em curso, a deixaria escondida. */
export function AntesDoInicio({ itens, central }: { itens: readonly ItemAFaturar[]; central: Central }) {
  const { gravar, gravando } = useGravacao()
  const { competencia, podeEditar, controles } = central
  const mes = mesBr(competencia)
  const empresaIds = [...new Set(itens.map(({ empresaId = '' }) => empresaId))]
  const comecar = () => confirmarInicio(empresaIds, competencia, controles.quem)
  return (
    <Aviso
      acoes={
        podeEditar && (
          <Botao disabled={gravando} onClick={() => gravar(comecar, 'gravar o início do faturamento')}>
            Começar a faturar em {mes}
          </Botao>
        )
      }
    >
      <p className="font-semibold">
        Fora da lista em {mes}: {quantoValem(itens)}
      </p>
      <p>Ninguém confirmou ainda em que mês o faturamento começa neste sistema, e os anteriores não aparecem.</p>
    </Aviso>
  )
}
