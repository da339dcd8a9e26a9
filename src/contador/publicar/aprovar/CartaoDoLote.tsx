/*
 * Shows the company of a batch and, on request, what publishing it would change. Nothing is read
 * until the button is pressed; then the items and the impact preview are fetched together. When
 * both have arrived, `aoVer` tells the parent that the content was loaded, and OQueMuda renders
 * it.
 */
import { useState } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { useDocumentosPorId } from '@/data/leituras/ganchos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { formatarCnpj } from '@/data/texto/documento'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { useServicosFiscais } from '@/faturamento/fiscal/useServicosFiscais'
import { usePlanoDeContas } from '@/financeiro/plano/usePlanoDeContas'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { Lendo } from '../../Girando'
import { lerItensDoLote } from '../../pecas/itensDosLotes'
import type { ItemDoLote, LoteDoContador, PreviaDeImpacto } from '../../valores/tipos'
import { CaixaDaPrevia } from '../CaixaDaPrevia'
import { previaDoImpacto } from '../chamadas'
import { emOrdem, linhaDoItem, nomesDe } from '../textosDoItem'

const ITENS_A_VISTA = 30

function OQueMuda({ itens, previa }: { itens: ItemDoLote[]; previa: PreviaDeImpacto }) {
  // Sorting comes before the cut, so the visible items are the first 30 in display order. With 42
  // items, the list shows 30 and the line below says 12 more.
  const aVista = emOrdem(itens).slice(0, ITENS_A_VISTA)
  // Only contracts cited by visible items are looked up; items of another scope contribute null.
  const citados = aVista.map(({ escopo }) => (escopo.tipo === 'contrato' ? escopo.id : null))
  const contratos = Object.values(useDocumentosPorId('contratos', citados))
  const nomes = nomesDe({
    contratos: contratos.map(({ id, numero }) => ({ id, nome: numero })),
    categorias: usePlanoDeContas().categorias,
    servicos: useServicosFiscais().config?.servicos,
  })
  return (
    <>
      {itens.length === 0 && <p>Este pedido não tem informação a publicar (é um desfazer, ou o lote ficou vazio).</p>}
      <ul className="list-disc pl-5 empty:hidden">
        {aVista.map(item => (
          <li key={item.id}>{linhaDoItem(item, nomes)}</li>
        ))}
      </ul>
      {itens.length > ITENS_A_VISTA && <p>… e mais {itens.length - ITENS_A_VISTA}.</p>}
      <CaixaDaPrevia previa={previa} rotulo={nomes.chave} />
    </>
  )
}

interface Props {
  lote: LoteDoContador
  empresa: Empresa | null
  aoVer: () => void
}

export function CartaoDoLote({ lote, empresa, aoVer }: Props) {
  const { ator } = useAuth()
  // Zero means nobody has asked yet. Each press raises the number, which is also the reading key,
  // so a retry goes from "1" to "2" and counts as a new reading.
  const [tentativa, setTentativa] = useState(0)
  // The key stays null while there is no `ator`, which is what the `ator!` inside the reading
  // relies on.
  const { atual } = useLeitura(tentativa && ator ? String(tentativa) : null, async () => {
    const [itens, previa] = await Promise.all([
      lerItensDoLote(ator!, lote.id),
      previaDoImpacto({ orgId: ator!.orgId, loteId: lote.id }),
    ])
    // Placed after both reads on purpose: if either fails, the batch does not count as seen.
    aoVer()
    return { itens, previa }
  })
  const ler = () => setTentativa(tentativa + 1)
  if (!tentativa)
    return (
      <Botao variante="secundario" className="self-start" onClick={ler}>
        Ver o que muda
      </Botao>
    )
  return (
    <div className="flex flex-col gap-2 text-sm text-slate-700">
      <p>
        Empresa: {empresa?.nome || lote.empresaId}
        {empresa?.cnpj && ` · CNPJ ${formatarCnpj(empresa.cnpj)}`}
      </p>
      {!atual && <Lendo texto="Carregando…" />}
      {atual?.erro && <ErroComTentar mensagem={mensagemDeErro(atual.erro, 'ver o que muda')} aoTentar={ler} />}
      {atual?.valor && <OQueMuda {...atual.valor} />}
    </div>
  )
}
