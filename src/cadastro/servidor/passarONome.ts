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

/** O nome que a ficha tem agora, onde a pessoa ainda tem `oDeAntes`: no relógio, na escala por vir e na conta. */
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
  // Da lotação, o nome segue para o telefone das rondas.
  await passarONome(banco, `${raiz}/escalas`, { funcionarioNome: nome }, dela)
}
