/*
 * Asks an identified person who does not belong to this post whom they are covering, and turns the
 * tap into the choice given to aoEscolher. Tapping a missing person sends that person's post and
 * shift day; the extra-post button sends a post with nobody replaced and no day; the last button
 * cancels without any choice.
 */
import type { EscolhaDeCobertura } from '../atendimento'
import type { Faltante } from './coberturas'
import { BotaoDoRelogio, IdentidadeConfirmada } from './pecas'

interface Props {
  nome: string
  /**
   * May be empty: a sentence says so and the other two buttons remain. funcionarioId is the React
   * key, so a person must not appear twice.
   */
  faltantes: readonly Faltante[]
  /**
   * While undefined, the extra-post button stays disabled, which is what makes the non-null
   * assertion in its onClick hold.
   */
  postoExtraId: string | undefined
  aoEscolher: (escolha: EscolhaDeCobertura) => void
  aoCancelar: () => void
}

export const PerguntaDeCobertura = ({ nome, faltantes, postoExtraId, aoEscolher, aoCancelar }: Props) => (
  <>
    <IdentidadeConfirmada nome={nome} />
    <div>
      <p className="text-xl font-medium">Você não é deste posto. Está cobrindo alguém?</p>
      <p className="text-(--textoSuave)">Toque em quem você está cobrindo. A central é avisada e confirma depois.</p>
    </div>
    {!faltantes.length && <p className="text-(--textoSuave)">Ninguém está faltando agora nos postos deste relógio.</p>}
    <div className="flex w-full max-w-3xl flex-wrap justify-center gap-3 empty:hidden">
      {faltantes.map(({ funcionarioId, nome: deQuemFalta, postoId, postoNome, horario, dia }) => (
        <BotaoDoRelogio
          key={funcionarioId}
          className="w-full text-left sm:w-[calc(50%-0.375rem)]"
          onClick={() => aoEscolher({ postoId, dia, noLugarDeId: funcionarioId, noLugarDeNome: deQuemFalta })}
        >
          <span className="block text-lg font-semibold">{deQuemFalta}</span>
          <span className="flex flex-wrap justify-between gap-x-3 text-sm font-normal text-(--textoSuave)">
            <span>{horario ? `${postoNome} · ${horario}` : postoNome}</span>
            <span>no lugar dele(a)</span>
          </span>
        </BotaoDoRelogio>
      ))}
    </div>
    <div className="flex flex-wrap justify-center gap-3">
      <BotaoDoRelogio
        disabled={!postoExtraId}
        onClick={() => aoEscolher({ postoId: postoExtraId!, noLugarDeId: null, noLugarDeNome: null })}
      >
        Posto extra, ou não sei quem faltou
      </BotaoDoRelogio>
      <BotaoDoRelogio onClick={aoCancelar}>Não, bati errado</BotaoDoRelogio>
    </div>
  </>
)
