/*
 * Window for recording what the client really withheld from an invoice. It starts from the
 * predicted values, lets the user correct them, and previews the warnings and the balance that
 * would remain. Registering sends the values to acaoDaFatura; when values were informed before, a
 * second button withdraws them through the same action.
 */
import { useState } from 'react'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { acaoDaFatura } from '../fatura/acaoDaFatura'
import { brutoDaFatura } from '../fatura/dinheiroDaFatura'
import { CamposDoRetido } from './CamposDoRetido'
import { JanelaDeAcaoDaFatura, type PropsDaJanelaDaFatura } from './JanelaDeAcaoDaFatura'
import { retencoesInformadasNaFatura, retencoesPrevistasDaFatura, type ValoresRetidos } from './retencoesInformadas'
import { useRetencoesDoContrato } from './useRetencoesDoContrato'

/**
 * Keyed by the deOnde that comes with the predicted values, so the text tells the user which
 * source filled the fields.
 */
const DE_ONDE = {
  informada: 'Os valores são os que já foram informados.',
  nota: 'Os valores são os que a nota previa: corrija pelo comprovante do cliente.',
  contrato: 'A fatura não previa retenção; os valores são os do contrato.',
  nenhuma: 'A fatura não previa retenção: preencha pelo comprovante do cliente.',
}

export function JanelaDasRetencoes({ fatura, aoFechar }: PropsDaJanelaDaFatura) {
  const doContrato = useRetencoesDoContrato(fatura)
  const previstas = retencoesPrevistasDaFatura(fatura, doContrato)
  // Stays undefined until the first edit. Until then the fields follow the predicted values, so a
  // contract that loads late still fills them; afterwards the typed set wins and is no longer
  // overwritten.
  const [digitados, setDigitados] = useState<ValoresRetidos>()
  const valores = digitados ?? previstas.valores
  // Only for display: its warnings, error and remaining balance are read, so author and date go in
  // blank. The request sends valores, not this result.
  const previa = retencoesInformadasNaFatura({ fatura, valores, doContrato, por: '', em: '', origem: 'fatura' })
  // Builds both buttons. The values register a withholding and null withdraws the informed one,
  // which is why the second button needs retencoesInformadas to exist.
  const gesto = (rotulo: string, retido: ValoresRetidos | null) => ({
    rotulo,
    oQueSeFazia: 'as retenções do cliente',
    fazer: async () => (await acaoDaFatura({ acao: 'retencoes-do-cliente', faturaId: fatura.id, retido })).texto,
  })
  return (
    <JanelaDeAcaoDaFatura
      size="lg"
      title="Retenções do cliente"
      subtitulo={`Fatura ${fatura.numero ?? ''} · ${formatarCentavos(brutoDaFatura(fatura))}`}
      aoFechar={aoFechar}
      principal={gesto('Registrar', valores)}
      outro={!!fatura.retencoesInformadas && gesto('Retirar a informada', null)}
    >
      <p>{DE_ONDE[previstas.deOnde]}</p>
      <CamposDoRetido valores={valores} mudar={setDigitados} />
      {previa.avisos.map(aviso => (
        <Aviso key={aviso}>{aviso}</Aviso>
      ))}
      <Aviso gravidade={previa.erro ? 'impede' : 'info'}>
        {previa.erro ?? `Com essas retenções, o cliente fica devendo ${formatarCentavos(previa.saldoDepois ?? 0)}.`}
      </Aviso>
    </JanelaDeAcaoDaFatura>
  )
}
