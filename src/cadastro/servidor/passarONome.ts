import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { hoje } from '@/data/calendario/fuso'
import type { Funcionario } from '../tipos'
import { caminhoDaFicha } from './fichas'

/** O nome de agora, nos registros que mostram a pessoa por uma cópia dele. */
export const passarONome = (
  banco: Banco,
  colecao: string,
  dados: Readonly<Record<string, string>>,
  ...filtros: Filtro[]
): Promise<void> =>
  banco.transacao(async t => {
    for (const { id } of await t.buscar(colecao, { filtros })) t.atualizar(`${colecao}/${id}`, dados)
  })

/**
 * O nome que a ficha tem agora, onde a pessoa ainda tem `oDeAntes`: no relógio, na escala e nas escoltas por vir, na conta e nas
 * mensagens.
 */
export async function passarONomeDaFicha(
  banco: Banco,
  ambiente: string,
  id: string,
  oDeAntes: string | undefined,
): Promise<void> {
  const nome = (await banco.ler<Funcionario>(caminhoDaFicha(ambiente, id)))?.nome
  if (!nome) return
  const raiz = `orgs/${ambiente}`
  const dela: Filtro = ['funcionarioId', '==', id]
  const porVir: Filtro = ['data', '>=', hoje()]
  // O turno é o mesmo: ninguém tem uma mudança a saber.
  const calado = banco.semGatilhos()
  await passarONome(calado, `${raiz}/biometria`, { nome }, dela)
  await passarONome(calado, `${raiz}/turnos`, { funcionarioNome: nome }, dela, porVir)
  const deQuemACobre: Filtro[] = [['origem', '==', 'avulso'], porVir, ['cobre.funcionarioId', '==', id]]
  await passarONome(calado, `${raiz}/turnos`, { 'cobre.nome': nome }, ...deQuemACobre)
  // Há quem assine com outro, que escolheu.
  await passarONome(calado, `${raiz}/usuarios`, { nome }, dela, ['nome', '==', oDeAntes])
  for (const conversas of [`${raiz}/wa_conversas`, `${raiz}/wa_qr_conversas`]) {
    await passarONome(calado, conversas, { 'vinculo.nome': nome }, dela)
    // Quem atende também lhe pode ter dado um apelido.
    await passarONome(calado, conversas, { nome }, dela, ['nome', '==', oDeAntes])
  }
  await calado.transacao(async t => {
    const porSair = await t.buscar(`${raiz}/escoltas`, { filtros: [['status', '==', 'planejada']] })
    for (const { id: missao, equipe } of porSair)
      if (equipe?.some(um => um.funcionarioId === id && um.nome !== nome))
        t.atualizar(`${raiz}/escoltas/${missao}`, {
          equipe: equipe.map(um => (um.funcionarioId === id ? { ...um, nome } : um)),
        })
  })
  // Da lotação, o nome segue para o telefone das rondas.
  await passarONome(banco, `${raiz}/escalas`, { funcionarioNome: nome }, dela)
}
