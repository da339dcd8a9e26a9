import { emLista } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { type Acerto, ondeSeAcertou } from '../../diferencas/acertos'
import { ehDiferenca } from '../../diferencas/diferencasDaPessoa'
import { soDizOQueSePagou } from '../../folhaFechada'
import type { NaturezaDoLancamento } from '../../lancamentos/naturezas'
import type { Previa } from '../../previa/tipos'
import { recebidoPelaLinha } from '../partesDoPagamento'
import { assinaturaDaLinha, linhaAFechar, planoDoFechamento, quemAfinalNaoTemOMes } from '../planoDoFechamento'
import { mudouOAfastamento, porQueNaoRefaz } from '../travasDoFechamento'

type AcertosDeCadaUm = ReadonlyMap<string, readonly Acerto[]>

/** Acertam o que se recebeu com o que a linha diz: refeita, ela muda, e o que se acertou conta-se outra vez por ela. */
const SEGUEM_A_LINHA: ReadonlySet<NaturezaDoLancamento> = new Set([
  'recebidoAMaisAnterior',
  'estornoRecebidoAMaisAnterior',
])

/**
 * Num mês reaberto, quem hoje sairia diferente do que foi pago. Com quem já se acertou noutra folha, ou numa complementar, começa sem
 * marca: recalculado, o mesmo acertava-se duas vezes.
 */
export function quemMudou(
  { contexto, pessoas }: Pick<Previa, 'contexto' | 'pessoas'>,
  podeRefazer: boolean,
  acertosDe: AcertosDeCadaUm,
) {
  const todos = pessoas.map(({ func }) => func.id)
  const plano = planoDoFechamento(contexto, todos)
  const porque = porQueNaoRefaz(contexto, podeRefazer)
  const semOMes = quemAfinalNaoTemOMes(plano, new Set(todos)).filter(linha => !soDizOQueSePagou(linha))
  const mudaram = pessoas.flatMap(pessoa => {
    const { id, nome } = pessoa.func
    const paga = plano.pagas.get(id)
    const nova = paga && linhaAFechar(plano, pessoa)
    if (!nova || assinaturaDaLinha(nova) === assinaturaDaLinha(paga)) return []
    const afastada = mudouOAfastamento(plano, pessoa)
    const acertos = acertosDe.get(id)?.filter(acerto => acerto.vale && ehDiferenca(acerto)) ?? []
    const acertavaSeDuasVezes = acertos.some(({ natureza }) => !SEGUEM_A_LINHA.has(natureza))
    const detalhe = [
      `pago ${formatarCentavos(recebidoPelaLinha(paga.r.liquido, paga.r))} → agora ${formatarCentavos(nova.r.liquido)}`,
      ...(afastada ? [`o afastamento mudou depois do pagamento${porque ? `, e ${porque}` : ''}`] : []),
      ...(acertos.length ? [`já se acertou ${emLista([...new Set(acertos.map(ondeSeAcertou))])}`] : []),
    ]
    return {
      id,
      nome,
      detalhe: detalhe.join(' · '),
      travada: afastada && !!porque,
      deSaida: !acertavaSeDuasVezes && (!afastada || (!porque && contexto.config.refazerPorAfastamento === 'sempre')),
    }
  })
  return [
    ...mudaram,
    ...semOMes.map(({ funcionarioId: id, funcionarioNome: nome, r }) => ({
      id,
      nome,
      detalhe: `pago ${formatarCentavos(recebidoPelaLinha(r.liquido, r))} → agora fora da folha deste mês`,
      travada: false,
      deSaida: true,
    })),
  ]
}
