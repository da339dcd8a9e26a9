/*
 * Shows how the expected DCTFWeb guide is made up and compares it with the amount the user types.
 * The arithmetic belongs to `guiaDoMes`, which runs on each render with the typed value; this
 * component only chooses rows, signs and notices. Amounts are in cents until `emReais` formats
 * them.
 */
import { useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Valores } from '@/data/ui/pagina/Valores'
import type { ConferenciaDaReinf } from '../conferencia'
import { guiaDoMes } from '../esperadoDaDctfweb'
import type { MesDoCnpj } from '../tipos'
import { emReais } from './vocabulario'

interface Props {
  conferencia: ConferenciaDaReinf
  doCnpj: MesDoCnpj
}

export function CartaoDaGuia({ conferencia, doCnpj }: Props) {
  // `null` means nothing was typed, which is different from a typed zero. The value lives only in
  // this state and is lost when the card unmounts.
  const [informado, setInformado] = useState<number | null>(null)
  const guia = guiaDoMes(conferencia, doCnpj, informado)
  const credito = [
    `Crédito do INSS retido (${guia.creditoConfirmado ? 'confirmado' : 'previsto'})`,
    guia.creditoCentavos,
  ]
  // Deductions and used credit are negated here so that they read as subtractions. The expected
  // value must stay last, because the render flags the last index of the list.
  const conta = [
    ['Previdência do mês (S-5011)', guia.previdenciaCentavos],
    ['Salário-família e maternidade', -guia.deducoesCentavos],
    ['Crédito usado', -guia.creditoUsadoCentavos],
    ['IRRF (S-5012)', guia.irrfCentavos],
    ['Valor esperado da guia', guia.esperadoCentavos],
  ]
  const sobra = guia.sobraCentavos ? [['Crédito que sobra', guia.sobraCentavos]] : []
  // Unless the origin is "governo", only the credit row remains, and being last it receives the
  // flag meant for the total. The cast is needed because the literals are inferred as plain
  // arrays, not as pairs.
  const linhas = (guia.origem === 'governo' ? [credito, ...sobra, ...conta] : [credito]) as [string, number | null][]
  return (
    <Cartao>
      <CartaoTitulo>Guia esperada na DCTFWeb</CartaoTitulo>
      <div className="grid gap-x-8 gap-y-4 lg:grid-cols-2">
        <Valores linhas={linhas.map(([rotulo, centavos], i) => [rotulo, emReais(centavos), i === linhas.length - 1])} />
        <div data-sem-aviso className="flex flex-col gap-3">
          {guia.origem === 'governo' && (
            <CampoForm label="Valor que a DCTFWeb mostra" className="max-w-56">
              <CampoDinheiro valueCents={informado} aoMudar={setInformado} aoApagar={() => setInformado(null)} />
            </CampoForm>
          )}
          {guia.diferencaCentavos !== null && (
            <Aviso gravidade={guia.diferencaCentavos ? 'impede' : 'certo'} papel="status">
              {guia.diferencaCentavos ? `Diferença de ${emReais(guia.diferencaCentavos)}.` : 'Bate com o esperado.'}
            </Aviso>
          )}
          {guia.avisos.map(aviso => (
            <p key={aviso} className="text-xs text-slate-600">
              {aviso}
            </p>
          ))}
        </div>
      </div>
    </Cartao>
  )
}
