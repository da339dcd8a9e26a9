/*
 * Shows one stock item in full: identity, badges, balances per stockroom and size, registration
 * details and extra photos. CartaoDoItemAlmox looks up the item's balance in cadastro and
 * summarises it at the top, while SaldosDoItem breaks it down in a table. semSaldo replaces that
 * table with a notice and removes the quantity and situation badge. GavetaDoItem wraps the same
 * card in a drawer titled with the item's name.
 */
import type { ReactNode } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { useAuth } from '@/sessao/contexto'
import { podeVerValoresDoAlmox } from '../dados/podeVerValoresDoAlmox'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import { situacaoDoCa } from '../saldos/certificado'
import { formatarQuantidade } from '../saldos/quantidades'
import { saldoDoItem, saldosPorTamanho } from '../saldos/saldo'
import { rotuloDaCategoria, rotuloDaNatureza } from '../saldos/vocabulario'
import type { ItemDoAlmoxarifado } from '../tiposDoMaterial'
import { CamposEmPares } from './CamposEmPares'
import { MiniaturaDoItem } from './MiniaturaDoItem'
import { QuantidadeComUnidade, SeloDaSituacao } from './saldoNaTela'
import { dinheiroDoAlmox, quantidadeComUnidade } from './textosDoItem'

interface Props {
  item: ItemDoAlmoxarifado
  cadastro: CadastroDoAlmox
  /** O da etiqueta que se leu. */
  tamanho?: string | null
  /** O que se pode fazer com o item, na tela em que o cartão está. */
  acoes?: ReactNode
  /** Diante de quem o está contando. */
  semSaldo?: boolean
}

/**
 * Renders the CA badge from the situation that situacaoDoCa works out for today. The card uses it
 * only for items in the epi category.
 */
function SeloDoCa({ epi }: Pick<ItemDoAlmoxarifado, 'epi'>) {
  const { situacao } = situacaoDoCa(epi, hoje())
  // Leaves early because the badges below print the CA number, which this case lacks.
  if (situacao === 'sem_ca') return <Selo tom="atencao">Sem CA no cadastro</Selo>
  // Stays undefined when epi is missing, and empty when the validity is. The last badge then shows
  // the CA number without "até".
  const ate = epi?.caValidade && diaBr(epi.caValidade)
  if (situacao === 'vencido')
    return (
      <Selo tom="grave">
        CA {epi?.ca} venceu em {ate}
      </Selo>
    )
  // Every situation other than the two handled above ends here; only "vencendo" changes the tone
  // to a warning.
  return (
    <Selo tom={situacao === 'vencendo' ? 'atencao' : 'ok'}>
      CA {epi?.ca}
      {ate && ` até ${ate}`}
    </Selo>
  )
}

/**
 * Table with one row per stockroom and size. A row is highlighted when its size equals tamanho;
 * without a tamanho none is, not even the row of an item without sizes.
 */
function SaldosDoItem({ item, cadastro, tamanho }: Omit<Props, 'acoes'>) {
  const saldo = cadastro.saldos.get(item.id)
  // Each stockroom contributes all its size rows or none. For an item in P and M, an empty first
  // stockroom and a second one holding 5 P give four rows, including the second's M with nothing.
  const linhas = cadastro.locais.flatMap(local => {
    const porTamanho = saldosPorTamanho(item, saldo, local.id)
    // Dos outros almoxarifados, só o que eles têm.
    const { saldo: quantos, reservado } = saldoDoItem(saldo, local.id)
    // The first stockroom appears even when empty, so the table still shows the item's sizes. The
    // others need a balance or a reservation; a negative balance also counts, because only zero is
    // falsy. The comparison is by identity, so it relies on local coming from this same list.
    return quantos || reservado || local === cadastro.locais[0] ? porTamanho.map(q => ({ ...q, local })) : []
  })
  // The stockroom column appears only when the rows come from more than one. Header and cells test
  // the same flag, which keeps the columns aligned.
  const comLocal = linhas.some(({ local }) => local !== linhas[0]?.local)
  return (
    <table className="w-full text-sm">
      <thead>
        <tr className="border-b border-slate-200 text-left text-xs text-slate-600">
          {comLocal && <th className="py-1.5 font-medium">Almoxarifado</th>}
          <th className="py-1.5 font-medium">Tamanho</th>
          <th className="py-1.5 text-right font-medium">Saldo</th>
          <th className="py-1.5 text-right font-medium">Disponível</th>
        </tr>
      </thead>
      <tbody>
        {linhas.map(linha => (
          <tr
            key={`${linha.local.id}|${linha.tamanho}`}
            className={juntarClasses(
              'border-b border-slate-100',
              !!tamanho && linha.tamanho === tamanho && 'bg-marca-50',
            )}
          >
            {comLocal && <td className="py-1.5 pr-2">{linha.local.nome}</td>}
            <td className="py-1.5">{linha.tamanho ?? 'Único'}</td>
            <td className={juntarClasses('py-1.5 text-right tabular-nums', linha.saldo < 0 && 'text-red-700')}>
              {formatarQuantidade(linha.saldo)}
            </td>
            <td className={juntarClasses('py-1.5 text-right tabular-nums', linha.disponivel < 0 && 'text-red-700')}>
              {formatarQuantidade(linha.disponivel)}
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  )
}

/** O item e o que há dele em cada prateleira. */
export function CartaoDoItemAlmox({ item, cadastro, tamanho, acoes, semSaldo }: Props) {
  // The signed-in user matters here only for the average cost, which podeVerValoresDoAlmox may
  // withhold.
  const { ator } = useAuth()
  const saldo = cadastro.saldos.get(item.id)
  // No stockroom is passed, unlike in the table, where each call names one. The top of the card
  // therefore does not follow a particular stockroom.
  const { saldo: total, disponivel } = saldoDoItem(saldo)
  const { codigo, codigoBarras, marca, descricao, unidade, minimo, maximo, fornecedorNome } = item
  // Undefined when the item has no balance record, and also when the record carries no cost.
  const custo = saldo?.custoMedioCentavos
  // CamposEmPares drops pairs whose value is falsy, so a missing brand or supplier needs no
  // condition here. The labels also serve as React keys there and must stay distinct. Minimum and
  // maximum are compared with null so that a limit of 0 is still formatted instead of being
  // dropped; in the same way, a cost of 0 passes the undefined check.
  const linhas: [string, ReactNode][] = [
    ['Natureza', rotuloDaNatureza(item.natureza)],
    ['Marca', marca],
    ['Código de barras', codigoBarras],
    ['Mínimo', minimo != null && quantidadeComUnidade(minimo, unidade)],
    ['Máximo', maximo != null && quantidadeComUnidade(maximo, unidade)],
    ['Fornecedor', fornecedorNome],
    ['Última entrada', diaBr(saldo?.ultimaEntrada)],
    ['Última saída', diaBr(saldo?.ultimaSaida)],
    ['Custo médio', podeVerValoresDoAlmox(ator) && custo !== undefined && dinheiroDoAlmox(custo)],
  ]
  // Only an explicit false in ativo brings the "Desativado" badge; an item without the field
  // counts as active. The gallery appears from two photos on and skips the first, so its numbering
  // starts at 2: with three photos, the links are "Foto 2" and "Foto 3".
  return (
    <div className="flex flex-col gap-4">
      <div className="flex gap-3">
        <MiniaturaDoItem item={item} tamanho={72} />
        <div className="min-w-0 flex-1">
          <p className="font-semibold text-slate-900">{item.nome}</p>
          <p className="text-sm text-slate-600">
            {[codigo, rotuloDaCategoria(item.categoria), tamanho && `Tam. ${tamanho}`].filter(Boolean).join(' · ')}
          </p>
          <div className="mt-1 flex flex-wrap items-center gap-1.5">
            {!semSaldo && (
              <>
                <QuantidadeComUnidade valor={disponivel} unidade={unidade} tom={disponivel > 0 ? 'neutro' : 'grave'} />
                <SeloDaSituacao saldo={total} minimo={minimo} />
              </>
            )}
            {item.ativo === false && <Selo>Desativado</Selo>}
            {item.categoria === 'epi' && <SeloDoCa epi={item.epi} />}
          </div>
        </div>
      </div>
      {acoes && <div className="flex flex-wrap gap-2">{acoes}</div>}
      {semSaldo ? (
        <p className="text-sm text-slate-600">Está numa contagem aberta: quem conta não vê o saldo.</p>
      ) : (
        <SaldosDoItem item={item} cadastro={cadastro} tamanho={tamanho} />
      )}
      <CamposEmPares campos={linhas} />
      {descricao && <p className="text-sm break-words text-slate-700">{descricao}</p>}
      {(item.fotos?.length ?? 0) > 1 && (
        <div className="flex flex-wrap gap-2">
          {item.fotos!.slice(1).map((foto, i) => (
            <a key={foto} href={foto} target="_blank" rel="noreferrer">
              <img
                src={foto}
                alt={`Foto ${i + 2}`}
                loading="lazy"
                className="size-20 rounded-md border border-slate-200 object-cover"
              />
            </a>
          ))}
        </div>
      )}
    </div>
  )
}

/** O cartão ao lado da lista, por cima dela. */
export const GavetaDoItem = ({ aoFechar, ...cartao }: Props & { aoFechar: () => void }) => (
  <Gaveta aberto titulo={cartao.item.nome} aoFechar={aoFechar}>
    <CartaoDoItemAlmox {...cartao} />
  </Gaveta>
)
