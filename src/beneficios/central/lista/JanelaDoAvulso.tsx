/*
 * Dialog for building a one-off order: reason, period, benefits and people on top, and below them
 * the plan of what will be bought. `usePedidoAvulso` holds the form and derives its validation and
 * plan, so an edit goes to the hook and comes back as a new plan. Supplier choices made inside the
 * plan go to the shared `fornecedoras` object. Confirming hands the proposals ready to be created
 * to `useMontarPedidos`, together with the payment method and the validated data.
 */
import { useState } from 'react'
import { EscolhaDeQuem } from '@/cadastro/equipe/EscolhaDeQuem'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { corDoTexto } from '@/data/ui/avisos/Selo'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import type { FormaDePagamento } from '../../operadoras/fornecedoras'
import { BENEFICIOS, ROTULOS_DOS_BENEFICIOS } from '../../pedidos/estados'
import { MOTIVOS_DO_AVULSO, type PedidoAvulso } from '../../pedidos/pedidoAvulso'
import type { PlanoDoAvulso, SituacaoNoAvulso } from '../../pedidos/planoDoAvulso'
import { CampoDaForma, CampoDaFornecedora } from '../campos'
import type { Fornecedoras } from '../useFornecedoras'
import { useMontarPedidos } from '../useMontarPedidos'
import { linhaDoPlano } from './planoDaTela'
import { usePedidoAvulso } from './usePedidoAvulso'

/**
 * Typed as a full Record, so a new situation will not compile until it has a colour here. Both
 * `pendente` and `fora` use the attention colour, while what was already bought stays neutral.
 */
const CORES: Record<SituacaoNoAvulso, string> = {
  entra: 'text-slate-800',
  pendente: corDoTexto.atencao,
  'ja-comprado': corDoTexto.neutro,
  fora: corDoTexto.atencao,
}

/**
 * Shows the total, the suppliers to pick and then what happens to each person, benefit by benefit.
 * It changes nothing itself except through the supplier fields.
 */
function Plano({ plano, fornecedoras }: { plano: PlanoDoAvulso; fornecedoras: Fornecedoras }) {
  // Proposals with and without a supplier are listed together. If just the ones lacking a supplier
  // were used, a field would vanish as soon as it was filled in and the choice could not be
  // corrected. VT is left out because it takes no supplier here. Sorting by company and then
  // benefit keeps a field in place when its proposal moves from one list to the other.
  const comFornecedora = [...plano.semFornecedora, ...plano.aCriar.map(({ proposta }) => proposta)]
    .filter(({ beneficio }) => beneficio !== 'VT')
    .map(({ beneficio, empresaId, empresaNome }) => ({ beneficio, empresaId, empresaNome }))
    .sort((a, b) => (a.empresaId + b.beneficio).localeCompare(b.empresaId + a.beneficio))
  // The grid holding the supplier fields hides itself when empty, as in a plan with VT alone.
  // People go through `ListaLonga`, which needs `funcionarioId` as a stable identity.
  return (
    <BlocoDaJanela titulo={`O que será comprado: ${formatarCentavos(plano.totalCentavos)}`}>
      <div className="mb-2 grid gap-3 empty:hidden sm:grid-cols-2">
        {comFornecedora.map(de => (
          <CampoForm
            key={de.beneficio + de.empresaId}
            label={`${ROTULOS_DOS_BENEFICIOS[de.beneficio]} · ${de.empresaNome}`}
          >
            <CampoDaFornecedora {...de} de={fornecedoras} />
          </CampoForm>
        ))}
      </div>
      <ListaLonga itens={plano.pessoas} idDe={({ funcionarioId }) => funcionarioId}>
        {({ nome, itens, totalCentavos }) => (
          <div className="border-t border-slate-200 py-2 text-sm tabular-nums">
            <p className="flex justify-between gap-3 font-medium text-slate-900">
              {nome} <span className="whitespace-nowrap">{formatarCentavos(totalCentavos)}</span>
            </p>
            {itens.map(item => (
              <p key={item.beneficio} className={`text-xs ${CORES[item.situacao]}`}>
                {linhaDoPlano(item)}
              </p>
            ))}
          </div>
        )}
      </ListaLonga>
    </BlocoDaJanela>
  )
}

/**
 * `inicial` is `Required`, so whoever opens the dialog has to settle the whole starting form,
 * including an empty observation.
 */
export function JanelaDoAvulso({ inicial, aoFechar }: { inicial: Required<PedidoAvulso>; aoFechar: () => void }) {
  // `base`, `plano` and `erro` are separate because the dialog is usable before the data arrives:
  // the form shows at once, and the people picker and plan follow.
  const { form, mudar, validado, base, clientes, pessoas, plano, fornecedoras, erro } = usePedidoAvulso(inicial)
  // A janela mora no endereço: sai com a ida ao pedido montado.
  const { montar, montando } = useMontarPedidos()
  // The payment method lives outside the form, since it affects how the orders are created and not
  // which days or people are in the plan. It starts as `boleto` each time the dialog is mounted.
  const [forma, setForma] = useState<FormaDePagamento>('boleto')
  // Without a plan this is an empty list, so the button reads `Montar 0 pedido(s)` and stays
  // disabled.
  const propostas = plano?.aCriar.map(({ proposta }) => proposta) ?? []
  // The observation is marked as required just for the reason `outro`. Ticking a benefit appends
  // it to the form's list and unticking filters it out, so the list follows the order of clicks.
  // The people picker waits for the base; meanwhile a skeleton is shown, unless an error has taken
  // its place.
  return (
    <Janela
      open
      size="lg"
      title="Pedido avulso"
      subtitulo="Compra só os dias do período, e nunca o que outro pedido do mês já comprou."
      aoFechar={aoFechar}
      principal={{
        rotulo: `Montar ${propostas.length} pedido(s)`,
        fazendo: 'Montando…',
        gravando: montando,
        disabled: !validado.ok || !propostas.length,
        // Repeats the validity check made by `disabled` because the type exposes `avulso` just
        // when `ok` is true. The proposals sent are those in `aCriar`, so what still lacks a
        // supplier is not built. `selecao: true` goes along because the order covers chosen people
        // rather than a whole company.
        aoClicar: () => validado.ok && montar(propostas, { forma, selecao: true, avulso: validado.avulso }),
      }}
    >
      <div className="flex flex-col gap-4">
        <div className="grid gap-3 sm:grid-cols-3">
          <CampoForm label="Motivo">
            <Selecao value={form.motivo} aoEscolher={motivo => mudar({ motivo })} opcoes={MOTIVOS_DO_AVULSO} />
          </CampoForm>
          <CampoForm label="Primeiro dia">
            <CampoData value={form.de} aoMudar={de => mudar({ de })} />
          </CampoForm>
          <CampoForm label="Último dia">
            <CampoData value={form.ate} aoMudar={ate => mudar({ ate })} />
          </CampoForm>
          <CampoForm label="Observação" required={form.motivo === 'outro'} className="sm:col-span-2">
            <CampoTexto maxLength={300} value={form.observacao} aoMudar={observacao => mudar({ observacao })} />
          </CampoForm>
          <CampoDaForma forma={forma} aoMudar={setForma} />
        </div>
        <div className="flex flex-wrap gap-x-6 gap-y-1">
          {BENEFICIOS.map(este => (
            <LinhaDeMarcar
              key={este}
              checked={form.beneficios.includes(este)}
              aoMudar={marcado =>
                mudar({ beneficios: marcado ? [...form.beneficios, este] : form.beneficios.filter(um => um !== este) })
              }
            >
              {ROTULOS_DOS_BENEFICIOS[este]}
            </LinhaDeMarcar>
          ))}
        </div>
        {!validado.ok && <NotaDoFormulario tom="atencao">{validado.motivo}</NotaDoFormulario>}
        {erro && <ErroComTentar mensagem={erro} />}
        {base ? (
          <EscolhaDeQuem
            pessoas={pessoas}
            clientes={clientes}
            postos={[...base.postosById.values()]}
            empresas={base.empresas}
            valor={form.quem}
            aoMudar={quem => mudar({ quem })}
          />
        ) : (
          !erro && <Esqueleto linhas={3} altura="h-10" />
        )}
        {plano && <Plano plano={plano} fornecedoras={fornecedoras} />}
      </div>
    </Janela>
  )
}
