/*
 * Reminds the user that the product chosen at upload must match the one in the file, and names the
 * sibling product when the table has one.
 */
import { Aviso } from '@/data/ui/avisos/Aviso'
import { descricaoDoProduto, PRODUTOS_DA_VR } from '../vr/produtos'

export function ProdutoNoPortalVR({ produto }: { produto: string | null | undefined }) {
  // A product the table lacks shows no notice.
  const doGuia = PRODUTOS_DA_VR.get(produto ?? '')
  if (!doGuia) return null
  return (
    <Aviso gravidade="info">
      <strong className="font-semibold">{doGuia.noPortal}</strong> O produto vai dentro do arquivo, e o portal pede de
      novo no upload: os dois têm de ser o mesmo, senão a VR recusa o pedido inteiro.
      {doGuia.irmao &&
        ` Se a empresa compra como ${descricaoDoProduto(doGuia.irmao)}, troque o produto em Parâmetros DP → Benefícios → VR → Essencial e gere de novo.`}
    </Aviso>
  )
}
