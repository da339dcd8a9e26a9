/*
 * Draws the controlled fields for a client's or contract's billing: the monthly calendar with its
 * payment condition, and the preferences on grouping, payer, collector and reminder profile.
 * Nothing is stored here: each edit copies the whole `valor`, replaces one key and passes it to
 * `mudar`, so the parent must feed the result back for the screen to change. Blank calendar
 * numbers become absent, while blank preferences become null.
 */
import type { ComponentProps } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { soDigitos } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao, SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import type { OpcaoDeFiltro } from '@/data/ui/listas/opcoes'
import type { ParametrosDoDp } from '../parametros'
import {
  type CalendarioDeFaturamento,
  DIAS_DO_CALENDARIO,
  type DiaDoCalendario,
  type PreferenciaDeCobranca,
} from './preferencias'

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

/**
 * `campo` is the key the number is stored under, `maximo` the highest number accepted while
 * typing, and `inicial` the number filled in when the condition is chosen.
 */
const CONDICOES: Record<string, { rotulo: string; campo: 'dia' | 'dias'; maximo: number; inicial: number }> = {
  'dia-fixo': { rotulo: 'Num dia do mês seguinte', campo: 'dia', maximo: 31, inicial: 10 },
  'dia-util': { rotulo: 'Num dia útil do mês seguinte', campo: 'dia', maximo: 23, inicial: 5 },
  'apos-emissao': { rotulo: 'Dias após a emissão', campo: 'dias', maximo: 365, inicial: 30 },
  'apos-atesto': { rotulo: 'Dias após o atesto', campo: 'dias', maximo: 365, inicial: 30 },
}

/**
 * Input props for a whole number, spread over a text field. Anything that is not a number shows as
 * blank.
 */
const comoInteiro = (valor: unknown, maximo: number, mudar: (numero: number) => void): ComponentProps<'input'> => ({
  inputMode: 'numeric',
  autoComplete: 'off',
  className: 'text-right tabular-nums',
  value: typeof valor === 'number' ? valor : '',
  onChange({ target }) {
    // Clearing the field gives `Number('')`, which is 0, and the callers turn that into an absent
    // value.
    const numero = Number(soDigitos(target.value))
    // A number over the limit is dropped and the field keeps its previous one: with a maximum of
    // 31, typing 5 after 3 would make 35, so 3 stays.
    if (numero <= maximo) mudar(numero)
  },
})

function CamposDaCondicao({ valor, mudar }: PropsDoCalendario) {
  const { condicao } = valor
  // A stored type that is not in the table leaves `forma` undefined; the select then shows the
  // empty choice and the number field is hidden, but the stored condition stays until someone
  // picks another.
  const forma = condicao && CONDICOES[condicao.tipo]
  function escolher(tipo: string) {
    const nova = CONDICOES[tipo]
    // The condition is rebuilt from scratch, so a number from the previous type never carries
    // over: choosing `dia-util` gives `{ tipo: 'dia-util', dia: 5 }`. The empty choice finds no
    // entry and clears the condition.
    mudar({ ...valor, condicao: nova && { tipo, [nova.campo]: nova.inicial } })
  }
  return (
    <GradeDoFormulario>
      <CampoForm label="Condição de pagamento">
        <Selecao
          value={forma ? condicao.tipo : ''}
          aoEscolher={escolher}
          vazio="Nenhuma em especial"
          opcoes={CONDICOES}
        />
      </CampoForm>
      {forma && (
        <CampoForm
          label={forma.campo === 'dia' ? 'Qual dia' : 'Quantos dias'}
          hint={condicao[forma.campo] ? undefined : 'Em branco, vale o dia de vencimento do contrato.'}
        >
          <CampoTexto
            {...comoInteiro(condicao[forma.campo], forma.maximo, numero =>
              mudar({ ...valor, condicao: { tipo: condicao.tipo, ...(numero > 0 && { [forma.campo]: numero }) } }),
            )}
          />
        </CampoForm>
      )}
    </GradeDoFormulario>
  )
}

/**
 * The limit of 31 applies to all of these fields, including the one that counts days to attest. A
 * 0 is stored as undefined, so it reads as not filled in.
 */
export const CamposDoCalendario = ({ valor, mudar }: PropsDoCalendario) => (
  <>
    <GradeDoFormulario minimo={LARGURA_ESTREITA}>
      {DIAS_DO_CALENDARIO.map(campo => (
        <CampoForm key={campo} label={ROTULOS_DOS_DIAS[campo].rotulo} hint={ROTULOS_DOS_DIAS[campo].dica}>
          <CampoTexto {...comoInteiro(valor[campo], 31, dia => mudar({ ...valor, [campo]: dia || undefined }))} />
        </CampoForm>
      ))}
    </GradeDoFormulario>
    <CamposDaCondicao valor={valor} mudar={mudar} />
  </>
)

interface PropsDaCobranca {
  valor: Partial<PreferenciaDeCobranca>
  mudar: (valor: Partial<PreferenciaDeCobranca>) => void
  /** Quem pode pagar no lugar deste. */
  pagadores: readonly OpcaoDeFiltro[]
  /** Quem pode cuidar da cobrança. */
  equipe: readonly OpcaoDeFiltro[]
  /**
   * Set when the fields edit a contract: the empty choices then read as falling back to the
   * client, and the reminder profile is not offered.
   */
  noContrato?: boolean
  dicaDoPagador?: string | false
}

function CampoDaRegua({ valor, mudar }: Pick<PropsDaCobranca, 'valor' | 'mudar'>) {
  const { data } = useDoc<Partial<ParametrosDoDp> & { id: string }>('config', 'dp')
  // Until the document arrives the list is empty and the select shows the default. The same
  // happens with a saved profile that is no longer listed; in both cases the saved id is left
  // alone until someone chooses.
  const perfis = data?.cobrancaAutomatica?.perfis ?? []
  return (
    <CampoForm label="Régua de cobrança">
      <Selecao
        value={perfis.some(({ id }) => id === valor.reguaPerfilId) ? valor.reguaPerfilId : ''}
        aoEscolher={reguaPerfilId => mudar({ ...valor, reguaPerfilId: reguaPerfilId || null })}
        vazio="A padrão"
        opcoes={perfis}
      />
    </CampoForm>
  )
}

export function CamposDaCobranca({ valor, mudar, pagadores, equipe, noContrato, dicaDoPagador }: PropsDaCobranca) {
  const { cobrador } = valor
  // A saved collector who is not in the team is put first in the options, under the name stored
  // with the preference, so the select can still show that person.
  const cobradores =
    cobrador && !equipe.some(({ id }) => id === cobrador.uid)
      ? [{ id: cobrador.uid, nome: cobrador.nome }, ...equipe]
      : equipe
  return (
    <GradeDoFormulario>
      <CampoForm label="Faturas do mesmo vencimento">
        <Selecao
          value={valor.agrupar === 'herdar' ? '' : valor.agrupar}
          aoEscolher={agrupar =>
            mudar({ ...valor, agrupar: agrupar === 'juntar' || agrupar === 'separado' ? agrupar : null })
          }
          vazio={noContrato ? 'Como está no cliente' : 'Como o contrato disser'}
          opcoes={{ juntar: 'Juntar numa cobrança só', separado: 'Cobrar cada uma' }}
        />
      </CampoForm>
      <CampoForm label="Quem paga" hint={dicaDoPagador}>
        <SelecaoComBusca
          ordenar
          value={valor.pagadorClienteId}
          aoEscolher={pagadorClienteId => mudar({ ...valor, pagadorClienteId: pagadorClienteId || null })}
          vazio={noContrato ? 'Como está no cliente' : 'O próprio cliente'}
          opcoes={pagadores}
        />
      </CampoForm>
      <CampoForm label="Quem cobra">
        <SelecaoComBusca
          ordenar
          value={cobrador?.uid}
          aoEscolher={novo => {
            // Searched in the extended list, so the saved collector from outside the team can be
            // picked again. The name is stored beside the id, which is what makes that extra
            // option possible later.
            const escolhido = cobradores.find(({ id }) => id === novo)
            mudar({ ...valor, cobrador: escolhido ? { uid: escolhido.id, nome: escolhido.nome } : null })
          }}
          vazio="Ninguém em especial"
          opcoes={cobradores}
        />
      </CampoForm>
      {!noContrato && <CampoDaRegua valor={valor} mudar={mudar} />}
    </GradeDoFormulario>
  )
}
