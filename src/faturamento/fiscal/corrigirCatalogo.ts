/*
 * Brings a stored service catalogue up to the current defaults without overwriting people's work.
 * A field is replaced only if it still equals what an old default catalogue held for that service,
 * and confirmed services are left alone. Services that came with later base versions are appended,
 * and each visible change is returned as a sentence for the reader.
 */
import { BASE_MUNICIPAL, CAMPOS_COMPARADOS, type CatalogoAntigo } from './baseMunicipal'
import { servicosFiscaisPadrao } from './padrao'
import type { ServicoFiscal } from './tipos'

/** O id do serviço e a versão da base que o trouxe. */
const SERVICOS_NOVOS = [
  ['monitoramento', 2],
  ['escolta', 4],
] as const

const doPadrao = (id: string) => servicosFiscaisPadrao.find(servico => servico.id === id)

function corrigirServico(servico: ServicoFiscal, antigos: CatalogoAntigo[]) {
  const padrao = doPadrao(servico.id)
  // Suppose an old catalogue had nbs "A", the current default has "B" and the service still holds
  // "A": it becomes "B". If someone typed "C", no old catalogue matches and "C" stays. A service
  // whose id is not in the defaults yields no replacements.
  const trocas = CAMPOS_COMPARADOS.map(campo => ({
    campo,
    de: (servico[campo] ?? '').trim(),
    para: padrao?.[campo] ?? '',
  })).filter(({ campo, de, para }) => padrao && de !== para && antigos.some(um => um[servico.id]?.[campo] === de))
  // A new observacao is applied but not reported, so a service can change while correcoes stays
  // empty.
  const ditas = trocas
    .filter(({ campo }) => campo !== 'observacao')
    .map(({ campo, de, para }) => `${campo} ${de || '(vazio)'} → ${para || '(vazio)'}`)
  return {
    servico: { ...servico, ...Object.fromEntries(trocas.map(({ campo, para }) => [campo, para])) },
    correcoes: ditas.length ? [`${servico.nome || servico.id}: ${ditas.join(', ')}`] : [],
  }
}

/** Só troca o que ainda está como um padrão antigo deixou: o que alguém digitou ou confirmou fica. */
export function corrigirCatalogoPelaBase(
  servicos: ServicoFiscal[],
  confirmado: (servico: ServicoFiscal) => boolean,
  versaoGravada: number,
  base = BASE_MUNICIPAL,
): { servicos: ServicoFiscal[]; correcoes: string[] } {
  // Stored version 1 is compared with catalogues 1 and 2, version 2 only with 2, and version 3 or
  // above with none.
  const antigos = ([1, 2] as const).filter(versao => versaoGravada <= versao).map(v => base.catalogosAntigos[v])
  const corrigidos = servicos.map(servico => corrigirServico(servico, confirmado(servico) ? [] : antigos))
  // From stored version 3 only escolta is added; from 1, both. An empty list stays empty, and an
  // id already present is not duplicated. The spread copies the default so that the shared object
  // is not handed out.
  const novos = SERVICOS_NOVOS.filter(
    ([id, desde]) => versaoGravada < desde && servicos.length && !servicos.some(servico => servico.id === id),
  ).map(([id]) => ({ ...doPadrao(id)! }))
  return {
    servicos: [...corrigidos.map(um => um.servico), ...novos],
    correcoes: [...corrigidos.flatMap(um => um.correcoes), ...novos.map(({ nome }) => `serviço novo: ${nome}`)],
  }
}
