/*
 * Links in one go the forecast invoices whose contract leaves no choice, and says how many need
 * something else. planoDeLigacaoEmLote sorts the invoices; textoDoPlano puts the counts in words,
 * and ligar sends the ready pairs one by one. andamento is both the progress text and the lock on
 * the button, while desfecho holds the result.
 */
import { useMemo, useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Dito } from '@/data/ui/avisos/Dito'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import { contratosAteOEncerramento, type EncerramentoDeContrato } from '../../contratos/contratoSituacao'
import { valorACobrarNoMes } from '../../contratos/mesCobrado'
import { acaoDaFatura } from '../../fatura/acaoDaFatura'
import { planoDeLigacaoEmLote } from '../../receber/ligarAoContrato'
import type { Contrato, Fatura } from '../../tipos'

/**
 * parte gives an empty list for zero, so the spread leaves no stray separator. With a total of 5,
 * 3 in sozinhas and escolher at 2, only those two parts are joined by the semicolon.
 */
function textoDoPlano({ total, sozinhas, escolher, recusadas, semContrato }: ReturnType<typeof planoDeLigacaoEmLote>) {
  if (!total) return 'Nenhuma prevista sem contrato.'
  const parte = (n: number, singular: string, plural: string) => (n ? [pluralizar(n, singular, plural)] : [])
  const partes = [
    ...parte(sozinhas.length, 'se resolve sozinha', 'se resolvem sozinhas'),
    ...parte(escolher, 'pede a escolha do contrato (abra a fatura)', 'pedem a escolha do contrato (abra a fatura)'),
    ...parte(recusadas.length, 'não pode ser ligada como está', 'não podem ser ligadas como estão'),
    ...parte(semContrato, 'é de cliente sem contrato no mês', 'são de cliente sem contrato no mês'),
  ]
  return `${pluralizar(total, 'prevista sem contrato', 'previstas sem contrato')}: ${partes.join('; ')}.`
}

interface Props {
  faturas: readonly Fatura[]
  contratos: readonly Contrato[]
  encerramentos: readonly EncerramentoDeContrato[]
  hoje: Dia
}

export function LigarPrevistasAoContrato({ faturas, contratos, encerramentos, hoje }: Props) {
  // Terminations are applied before planning, so the plan works on contracts already cut. It is
  // redone only when an input changes.
  const plano = useMemo(() => {
    const cortados = contratosAteOEncerramento(contratos, encerramentos)
    return planoDeLigacaoEmLote(faturas, cortados, hoje, valorACobrarNoMes)
  }, [faturas, contratos, encerramentos, hoje])
  const [andamento, setAndamento] = useState('')
  const [desfecho, setDesfecho] = useState('')
  const { sozinhas, recusadas } = plano

  // Works on the sozinhas of the render in which the button was clicked, so the total in the
  // progress text stays the same even if the plan is recalculated midway.
  async function ligar() {
    const falhas: string[] = []
    for (const [feitas, par] of sozinhas.entries()) {
      // feitas is the index, that is, how many were already tried: with 3 pairs it shows 0, 1 and
      // 2 of 3.
      setAndamento(`Ligando ${feitas} de ${sozinhas.length}…`)
      // The catch belongs to each request, so one failure is noted and the next pair still goes
      // ahead.
      await acaoDaFatura({ acao: 'ligar-ao-contrato', ...par }).catch(erro =>
        falhas.push(mensagemDeErroDaFatura(erro, 'a ligação ao contrato')),
      )
    }
    // With 5 pairs and 2 failures it reports 3 linked and 2 not, followed by the first failure's
    // message only.
    const ligadas = pluralizar(sozinhas.length - falhas.length, 'ligada', 'ligadas')
    const naoLigadas = falhas.length ? ` ${falhas.length} não: ${falhas[0]}` : ''
    setDesfecho(`${ligadas}: retenções e dados fiscais vieram do contrato.${naoLigadas}`)
    // Clearing the progress text enables the button again, so it comes last.
    setAndamento('')
  }

  // The outcome keeps the notice on screen after the last invoice leaves the plan.
  if (!plano.total && !desfecho) return null
  return (
    <Aviso
      gravidade="info"
      acoes={
        (sozinhas.length > 0 || andamento) && (
          <Botao variante="secundario" disabled={!!andamento} onClick={ligar}>
            {andamento || (sozinhas.length === 1 ? 'Ligar ao contrato' : `Ligar as ${sozinhas.length}`)}
          </Botao>
        )
      }
    >
      <p>{textoDoPlano(plano)}</p>
      {recusadas[0] && <p>Primeiro motivo: {recusadas[0].motivo}</p>}
      {desfecho && <Dito>{desfecho}</Dito>}
    </Aviso>
  )
}
