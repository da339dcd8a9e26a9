/*
 * Asks the server for the differences of a count that is still open and shows them with the same
 * component as a concluded one. The balances are used here to decide when to ask again, not to
 * work out the differences.
 */
import { useLeitura } from '@/data/leituras/useLeitura'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import { chamarAlmoxarifado } from '../saldos/chamarAlmoxarifado'
import { saldoNoLocalETamanho } from '../saldos/saldo'
import type { ContagemDoAlmoxarifado } from '../tiposDoMaterial'
import { Diferencas } from './Diferencas'

interface Props {
  contagem: ContagemDoAlmoxarifado
  cadastro: CadastroDoAlmox
}

/** O que a conclusão ajustaria neste momento, para quem decide sem ter contado. */
export function DiferencasAteAgora({ contagem: { id, localId, linhas }, cadastro }: Props) {
  const saldosDeAgora = linhas.map(
    ({ itemId, tamanho }) => saldoNoLocalETamanho(cadastro.saldos.get(itemId), localId, tamanho).saldo,
  )
  // The key joins the count id with each line's balance: when 'c1,5,12' becomes 'c1,5,11', the
  // answer belongs to another key. Until the new one arrives, the previous answer stays on screen.
  const { atual, anterior } = useLeitura([id, ...saldosDeAgora].join(), () =>
    chamarAlmoxarifado({ acao: 'contagemDiferencas', contagemId: id }),
  )
  const { valor, erro } = atual ?? anterior ?? {}
  if (erro) return <ErroComTentar mensagem={`Não consegui ler as diferenças: ${erro.message}`} />
  return valor ? <Diferencas linhas={valor.linhas} cadastro={cadastro} /> : <Esqueleto linhas={6} altura="h-12" />
}
