/*
 * Draws two groups of billing inputs: the calendar's day numbers and the choices of grouping,
 * payer and collector. Neither component keeps state of its own: the value comes in as a prop, and
 * an accepted edit goes out through `mudar` as a new object, spread from the old one so the other
 * fields survive. The parent must pass that object back for the edit to show.
 */
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao, SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import type { OpcaoDeFiltro } from '@/data/ui/listas/opcoes'
import {
  type CalendarioDeFaturamento,
  DIAS_DO_CALENDARIO,
  type DiaDoCalendario,
  type PreferenciaDeCobranca,
} from './preferencias'

/**
 * Being a `Record` over `DiaDoCalendario`, it stops compiling if a day is added there without its
 * texts here. The order on screen comes from `DIAS_DO_CALENDARIO`, not from this object.
 */
const ROTULOS_DOS_DIAS: Record<DiaDoCalendario, { rotulo: string; dica: string }> = {
  diaCorte: { rotulo: 'Dia do corte', dica: 'Até quando se mede o mês.' },
  diaEnvio: { rotulo: 'Dia do envio', dica: 'Quando a medição segue.' },
  prazoAtestoDias: { rotulo: 'Dias para atestar', dica: 'Depois de receber a medição.' },
  diaLimiteNota: { rotulo: 'Limite da nota', dica: 'Último dia em que a aceitam.' },
}

interface PropsDoCalendario {
  valor: CalendarioDeFaturamento
  mudar: (valor: CalendarioDeFaturamento) => void
}

export const CamposDoCalendario = ({ valor, mudar }: PropsDoCalendario) => (
  <GradeDoFormulario minimo={LARGURA_ESTREITA}>
    {DIAS_DO_CALENDARIO.map(campo => (
      <CampoForm key={campo} label={ROTULOS_DOS_DIAS[campo].rotulo} hint={ROTULOS_DOS_DIAS[campo].dica}>
        <CampoTexto
          inputMode="numeric"
          autoComplete="off"
          maxLength={2}
          className="text-right tabular-nums"
          value={valor[campo] ?? ''}
          onChange={({ target }) => {
            // Drops whatever is not a digit, so "1a" gives 1 and an emptied field gives 0.
            const dia = Number(target.value.replace(/\D/g, ''))
            // Above 31 the keystroke is ignored and the earlier value stays: 3 followed by 5
            // remains 3. Zero becomes `undefined`, so clearing the field or typing 0 leaves the
            // day unset. The same ceiling holds for `prazoAtestoDias`, which is a count of days.
            if (dia <= 31) mudar({ ...valor, [campo]: dia || undefined })
          }}
        />
      </CampoForm>
    ))}
  </GradeDoFormulario>
)

interface PropsDaCobranca {
  /**
   * Partial, so an absent key is a choice not yet made; picking the empty option writes `null`
   * instead.
   */
  valor: Partial<PreferenciaDeCobranca>
  mudar: (valor: Partial<PreferenciaDeCobranca>) => void
  /** Quem pode pagar no lugar deste. */
  pagadores: readonly OpcaoDeFiltro[]
  /** Quem pode cuidar da cobrança. */
  equipe: readonly OpcaoDeFiltro[]
}

const opcoesDe = (lista: readonly OpcaoDeFiltro[]) =>
  lista.map(({ id, nome }) => (
    <option key={id} value={id}>
      {nome}
    </option>
  ))

export function CamposDaCobranca({ valor, mudar, pagadores, equipe }: PropsDaCobranca) {
  const { cobrador } = valor
  // A saved collector who is not in `equipe` is put at the front of the list, or the select would
  // have no option matching the saved uid.
  const cobradores =
    cobrador && !equipe.some(({ id }) => id === cobrador.uid)
      ? [{ id: cobrador.uid, nome: cobrador.nome }, ...equipe]
      : equipe
  return (
    <GradeDoFormulario>
      <CampoForm label="Faturas do mesmo vencimento">
        <Selecao
          value={valor.agrupar === 'herdar' ? '' : valor.agrupar}
          onChange={({ target }) =>
            mudar({ ...valor, agrupar: target.value === 'juntar' || target.value === 'separado' ? target.value : null })
          }
        >
          <option value="">Como o contrato disser</option>
          <option value="juntar">Juntar numa cobrança só</option>
          <option value="separado">Cobrar cada uma</option>
        </Selecao>
      </CampoForm>
      <CampoForm label="Quem paga">
        <SelecaoComBusca
          ordenar
          value={valor.pagadorClienteId}
          onChange={({ target }) => mudar({ ...valor, pagadorClienteId: target.value || null })}
        >
          <option value="">O próprio cliente</option>
          {opcoesDe(pagadores)}
        </SelecaoComBusca>
      </CampoForm>
      <CampoForm label="Quem cobra">
        <SelecaoComBusca
          ordenar
          value={cobrador?.uid}
          onChange={({ target }) => {
            // Looks in `cobradores`, not `equipe`, so picking the saved collector again finds them
            // even outside the team. The empty option matches no one and saves `null`. The name is
            // stored beside the uid, which is what lets the list above show someone `equipe`
            // lacks.
            const escolhido = cobradores.find(({ id }) => id === target.value)
            mudar({ ...valor, cobrador: escolhido ? { uid: escolhido.id, nome: escolhido.nome } : null })
          }}
        >
          <option value="">Ninguém em especial</option>
          {opcoesDe(cobradores)}
        </SelecaoComBusca>
      </CampoForm>
    </GradeDoFormulario>
  )
}
