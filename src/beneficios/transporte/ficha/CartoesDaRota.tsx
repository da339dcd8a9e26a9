/*
 * Draws a panel for each card system that the route is charged in and lets the person's card for
 * that system be edited. No state is kept here: the card is looked up in the list received, an
 * edit is merged into a copy, and the whole new list goes to aoMudar, so the screen changes once
 * the parent passes that list back. Pending issues are worked out once from all cards and systems,
 * then split by system so that a panel shows its own.
 */
import type { CartaoDeVt } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { diaBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { cartaoDoSistema, nomeDoSistema, sistemaDeCartao, sistemaDoCartao } from '../cartoes'
import { pendenciasDosCartoes } from '../cartoesDaRota'
import { limiteDeRendaDoBilheteUnico } from '../integracoes'

interface PropsDosCartoes {
  /**
   * Each name is also the React key of its panel, so the list must not contain repeats.
   */
  sistemas: readonly string[]
  cartoes: readonly CartaoDeVt[]
  /**
   * Day on which the income limit is looked up for the hint under the declared income.
   */
  hoje: string
  /** Há integração que exige cadastro, além do bilhete único. */
  pedeCadastro: boolean
  /**
   * Receives the complete list, including the cards that were not touched, and never just the
   * changed one.
   */
  aoMudar: (cartoes: CartaoDeVt[]) => void
}

/**
 * Builds the hint for the declared income. The limit depends on the day and on the legal base, and
 * when none is in force the hint says so instead of showing an amount.
 */
function textoDoLimite(hoje: string, baseLegal: BaseParaCalculo): string {
  const limite = limiteDeRendaDoBilheteUnico(hoje, baseLegal)
  return limite
    ? `Vale para renda bruta de até ${formatarCentavos(limite.limiteCentavos)} (limite desde ${diaBr(limite.desde)}). O sistema compara com o maior entre a renda declarada e o salário-base.`
    : 'Sem limite de renda vigente cadastrado para hoje.'
}

/** Os cartões em que esta rota se paga. */
export function CartoesDaRota({ sistemas, cartoes, hoje, pedeCadastro, aoMudar }: PropsDosCartoes) {
  const baseLegal = useFonteDaBase()
  const pendencias = pendenciasDosCartoes(cartoes, sistemas)
  return (
    <div className="grid gap-3 sm:grid-cols-2 xl:grid-cols-3">
      {sistemas.map(sistema => {
        // A system with no registered card type is stored under 'outra', which also goes into the
        // id of a card created here.
        const operadora = sistemaDeCartao(sistema)?.id ?? 'outra'
        // The second search catches a card that the first lookup misses but whose own system, as
        // given by sistemaDoCartao, is this one. With no match the panel still appears, with an
        // empty number.
        const cartao = cartaoDoSistema(cartoes, sistema) ?? cartoes.find(outro => sistemaDoCartao(outro) === sistema)
        // The card comes into being on its first edit: typing 12 in an empty panel appends a card
        // with its id, its operadora and numero '12'. Later edits replace the matching object and
        // leave the others as they are. The match is by reference, so cartao has to be an element
        // of this same cartoes list.
        const mudar = (parte: Partial<CartaoDeVt>) =>
          aoMudar(
            cartao
              ? cartoes.map(outro => (outro === cartao ? { ...cartao, ...parte } : outro))
              : [...cartoes, { id: `cartao-${operadora}`, operadora, ...parte }],
          )
        // Decides the amber border as well as the messages at the foot of the panel.
        const doSistema = pendencias.filter(pendencia => pendencia.sistema === sistema)
        return (
          <div
            key={sistema}
            className={juntarClasses(
              'flex flex-col gap-2 rounded-lg border p-3',
              doSistema.length ? 'border-amber-400' : 'border-slate-200',
              cartao?.inativo && 'apagado',
            )}
          >
            <p className="text-sm font-medium text-slate-900">{nomeDoSistema(sistema)}</p>
            <CampoForm label="Número do cartão (opcional)" hint="Opcional — sem número, o crédito vai pelo CPF">
              <CampoTexto
                autoComplete="off"
                className="tabular-nums"
                value={cartao?.numero ?? ''}
                aoMudar={numero => mudar({ numero })}
              />
            </CampoForm>
            {cartao && (
              <LinhaDeMarcar checked={cartao.inativo === true} aoMudar={inativo => mudar({ inativo })}>
                Desativado
              </LinhaDeMarcar>
            )}
            {sistemaDeCartao(sistema)?.bui && (
              <>
                <LinhaDeMarcar checked={cartao?.bui === true} aoMudar={bui => mudar({ bui })}>
                  Bilhete Único Intermunicipal (BUI) habilitado
                </LinhaDeMarcar>
                {cartao?.bui && (
                  <CampoForm label="Renda bruta declarada" hint={textoDoLimite(hoje, baseLegal)}>
                    <CampoDinheiro
                      valueCents={cartao.rendaDeclaradaCentavos}
                      aoMudar={renda => mudar({ rendaDeclaradaCentavos: renda || null })}
                    />
                  </CampoForm>
                )}
              </>
            )}
            {pedeCadastro && !sistemaDeCartao(sistema)?.bui && (
              <LinhaDeMarcar checked={cartao?.bui === true} aoMudar={bui => mudar({ bui })}>
                Habilitado na integração que exige cadastro
              </LinhaDeMarcar>
            )}
            {doSistema.map(({ campo, texto }) => (
              <p key={campo} className="text-xs text-amber-800">
                {texto}
              </p>
            ))}
          </div>
        )
      })}
    </div>
  )
}
