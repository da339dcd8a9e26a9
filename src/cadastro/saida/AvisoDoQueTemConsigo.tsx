/*
 * Shows up to two warnings about what a person still holds: one for equipment and stockroom
 * material, another for company cars. The rules and the car phrase come from bensEmPosse; this
 * component reads the data and joins the results.
 */
import { onde } from '@nuvem/cliente/banco'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { emLista, primeiroNome } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { Funcionario } from '../tipos'
import { carrosPorDevolver, ehBemDaPessoa, fraseDosCarros, idDaPosseDaPessoa, materialPorDevolver } from './bensEmPosse'

/** O que a pessoa ainda não devolveu; some à medida que se registra a devolução. */
export function AvisoDoQueTemConsigo({ ficha: { id, nome } }: { ficha: Funcionario }) {
  const { data: ativos } = useCollection('ativos', onde('posseId', '==', id))
  const { data: posse } = useDoc('almox_posses', idDaPosseDaPessoa(id))
  // Read without a filter, because a car is tied to the person by its last inspection, through
  // either the account or the record id; carrosPorDevolver does that matching.
  const { data: carros } = useCollection('veiculos')
  const { data: contas } = useCollection('usuarios', onde('funcionarioId', '==', id))
  const bens = ativos
    .filter(ehBemDaPessoa)
    .map(({ categoria, patrimonio }) => [categoria || 'Equipamento', patrimonio].filter(Boolean).join(' '))
  const tem = [...bens, ...materialPorDevolver(posse?.posses ?? [])]
  const dosCarros = fraseDosCarros(primeiroNome(nome), carrosPorDevolver(carros, contas, id))
  return (
    <>
      {tem.length > 0 && (
        <Aviso>
          {primeiroNome(nome)} ainda tem consigo {emLista(tem)}. Registre a devolução no Patrimônio ou no Almoxarifado.
        </Aviso>
      )}
      {dosCarros && <Aviso>{dosCarros}</Aviso>}
    </>
  )
}
