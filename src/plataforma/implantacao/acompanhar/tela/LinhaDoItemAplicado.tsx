/*
 * Draws one compared item: what the system has, what the client answered, why it stands as it
 * does, and the decisions still open. An item is either a single field or a whole record, marked
 * by CADASTRO_INTEIRO, and the two are worded differently. The row decides nothing itself:
 * decisoesDoItem says which buttons exist and aoDecidir carries the choice to the parent.
 */
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { Botao } from '@/data/ui/pagina/Botao'
import { NOME_DA_CENTRAL_CONTABIL } from '@/sessao/permissoes/telas/contador'
import type { DecisaoDoItem, ItemAplicado } from '../../colecoes'
import { decisoesDoItem } from '../decisoes'
import { CADASTRO_INTEIRO } from '../etapas'
import { valorAoLadoDe, valorParaMostrar } from '../valorParaMostrar'

/**
 * Partial on purpose: a whole record in any other situation falls back to the title 'Cadastro
 * novo' in the component.
 */
const TITULOS: Partial<Record<ItemAplicado['situacao'], string>> = {
  aplicada: 'Cadastro criado pela implantação',
  igual: 'Cadastro que já existia no sistema',
}
/**
 * Past wording for a decision already taken. BOTOES has the same keys worded as commands for the
 * buttons.
 */
const DECISOES: Readonly<Record<DecisaoDoItem, string>> = {
  usar: 'Usada a resposta',
  manter: 'Mantido o do sistema',
  desfazer: 'Desfeito',
}
const BOTOES: Readonly<Record<DecisaoDoItem, string>> = {
  usar: 'Usar a resposta',
  manter: 'Manter o sistema',
  desfazer: 'Desfazer',
}

function explicacao({ situacao, motivo }: ItemAplicado): string {
  if (situacao === 'do-contador')
    return `Campo da ${NOME_DA_CENTRAL_CONTABIL}: a resposta segue como sugestão para o contador.`
  // An empty motivo also gets the standard sentence here, while for 'apagado' a missing motivo
  // gives an empty text, which is filtered out later.
  if (situacao === 'documento-repetido') return motivo || 'Este CNPJ ou CPF já é de outro cadastro.'
  return situacao === 'apagado' ? (motivo ?? '') : ''
}

/**
 * Builds the sentence from optional pieces. With decisao 'manter', a decider called Ana, no date
 * and motivo 'já conferido', it gives 'Mantido o do sistema por Ana — já conferido'.
 */
function fraseDaDecisao({ decisao, decididoPor, decididoEm, motivo }: ItemAplicado): string {
  if (!decisao) return ''
  // decididoPor can be an object with a nome or the name itself.
  const nome = typeof decididoPor === 'object' ? decididoPor.nome : decididoPor
  const quem = nome ? ` por ${nome}` : ''
  const quando = decididoEm ? ` em ${diaEMes(decididoEm)} ${horaDoInstante(decididoEm)}` : ''
  // The reason is left out when the answer was used, and kept for 'manter' and 'desfazer'.
  const porque = motivo && decisao !== 'usar' ? ` — ${motivo}` : ''
  return `${DECISOES[decisao]}${quem}${quando}${porque}`
}

interface Props {
  item: ItemAplicado
  /** Parado enquanto uma decisão está a caminho. */
  parado: boolean
  aoDecidir: (decisao: DecisaoDoItem) => void
}

export function LinhaDoItemAplicado({ item, parado, aoDecidir }: Props) {
  const { campo, rotulo, novo, noSistema, situacao } = item
  const inteiro = campo === CADASTRO_INTEIRO
  // Empty texts are dropped so they do not become blank paragraphs.
  const frases = [explicacao(item), fraseDaDecisao(item)].filter(Boolean)
  return (
    <div className="flex flex-wrap items-start justify-between gap-x-4 gap-y-2 py-2">
      <div className="min-w-0 flex-1 basis-64 text-sm">
        <p className="font-medium text-slate-900">{inteiro ? (TITULOS[situacao] ?? 'Cadastro novo') : rotulo}</p>
        <p className="break-words text-slate-700">
          {inteiro
            ? novo !== undefined && valorParaMostrar(novo)
            : `No sistema: ${valorAoLadoDe(noSistema, novo, campo)} · Resposta: ${valorAoLadoDe(novo, noSistema, campo)}`}
        </p>
        {frases.map(frase => (
          <p key={frase} className="text-xs text-slate-600">
            {frase}
          </p>
        ))}
      </div>
      <div className="flex flex-wrap gap-2">
        {decisoesDoItem(item).map(decisao => (
          <Botao
            key={decisao}
            variante="escritorio"
            disabled={parado}
            aria-label={`${BOTOES[decisao]}: ${inteiro ? 'cadastro novo' : rotulo}`}
            onClick={() => aoDecidir(decisao)}
          >
            {BOTOES[decisao]}
          </Botao>
        ))}
      </div>
    </div>
  )
}
