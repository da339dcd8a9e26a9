import type { Banco } from '@nuvem/servidor/banco'
import { type Dia, somarDias } from '@/data/calendario/dias'
import type { AutorDaTrilha } from '@/data/trilha/autor'
import { refazerCaixa } from './manterCaixa'

/** As contas da demonstração nascem depois dos dados, e só com elas se sabe quem decide o quê. */
export async function abrirCaixaDeExemplo(
  banco: Banco,
  ambiente: string,
  pessoas: ReadonlyMap<string, AutorDaTrilha>,
  hoje: Dia,
): Promise<void> {
  const de = pessoas.get('financeiro')!
  const para = pessoas.get('admin')!
  await banco.gravar(`orgs/${ambiente}/aprovacoes_substituicoes/ferias-do-financeiro`, {
    deUid: de.uid,
    deNome: de.nome,
    paraUid: para.uid,
    paraNome: para.nome,
    participantes: [de.uid, para.uid],
    inicio: somarDias(hoje, 20),
    fim: somarDias(hoje, 34),
    motivo: 'Férias',
    demo: true,
  })
  await refazerCaixa(banco, ambiente)
}
