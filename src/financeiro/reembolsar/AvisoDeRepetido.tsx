/*
 * Warns the approver when another fuel purchase looks like the one being approved. The first read
 * finds the fuelling tied to the expense; its vehicle and time then steer a second read, and the
 * people involved steer the reads of fuellings and loose expenses. Only when all four have settled
 * are the results merged and compared.
 */
import { onde } from '@nuvem/cliente/banco'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { combustiveisRepetidos, diasDoGasto, emVoltaDe, type Gasto, quemOPediria } from './abastecimentoRepetido'

/** Quem aprova vê o combustível que parece lançado duas vezes, e decide. */
export function AvisoDeRepetido({ gasto }: { gasto: Gasto }) {
  const { id, tipo } = gasto
  // Hooks must run on every render, so a read that does not apply is pointed at `semColecao`
  // instead of being skipped.
  const { data: doGasto, ...lendoEste } = useCollection(
    tipo === 'combustivel' ? 'abastecimentos' : semColecao,
    onde('despesaCampoId', '==', id),
  )
  const [este] = doGasto
  // Without a linked fuelling these bounds go unused, because the vehicle read below is then
  // switched off.
  const perto = emVoltaDe(este ?? { em: '' })
  const { data: doCarro, ...lendoOCarro } = useCollection(
    este ? 'abastecimentos' : semColecao,
    onde('veiculoId', '==', este?.veiculoId ?? ''),
    onde('em', '>=', perto.de),
    onde('em', '<=', perto.ate),
  )
  const { de, ate } = diasDoGasto(gasto)
  const instantes = limitesDoPeriodo({ de, ate })
  // `este` arrives with the first read, so the list of people, and with it this query, can change
  // between renders.
  const { data: daPessoa, ...lendoAPessoa } = useCollection(
    de ? 'abastecimentos' : semColecao,
    onde('participantes', 'array-contains-any', quemOPediria(gasto, este)),
    onde('em', '>=', instantes.de),
    onde('em', '<=', instantes.ate),
  )
  const { data: gastos, ...lendoOsGastos } = useCollection(
    de ? 'despesas_campo' : semColecao,
    onde('porUid', 'in', quemOPediria(gasto, este)),
    onde('data', '>=', de),
    onde('data', '<=', ate),
  )
  const { carregando, erro } = juntarLeituras(lendoEste, lendoOCarro, lendoAPessoa, lendoOsGastos)
  // Calado, diria que não há outro igual.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'procurar outro combustível igual a este')} />
  if (carregando) return null
  // The same fuelling can come back from several reads; keying by id keeps one copy, so it is not
  // listed twice.
  const lidos = new Map([...doGasto, ...doCarro, ...daPessoa].map(um => [um.id, um]))
  const repetidos = combustiveisRepetidos(gasto, [...lidos.values()], gastos)
  if (!repetidos.length) return null
  return (
    <Aviso papel="alert">
      Parece repetido: há outro combustível muito perto deste. Confira os cupons antes de aprovar.
      <ul className="mt-1 list-disc pl-4">
        {repetidos.map(um => (
          <li key={um.id}>{um.texto}</li>
        ))}
      </ul>
    </Aviso>
  )
}
