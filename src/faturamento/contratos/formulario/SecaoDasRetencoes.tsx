/*
 * Edits which taxes the client withholds from the invoice and shows what that does to a full
 * month's bill. The form holds both the on/off switch and the rule; each control sends a partial
 * change to ajustar, which merges it into the rule and passes it up through mudar. The rule is
 * then run through calcularRetencoes on each render, and its totals, pending items and notices
 * appear under the fields. Locks from trava disable individual fields, and through them sometimes
 * the main switch.
 */
import type { Cliente } from '@/cadastro/tipos'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { TRIBUTOS, TRIBUTOS_RETIDOS, type TributoRetido } from '@/data/base/tributosRetidos'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { notaDaTrava } from '@/data/contador/CampoGerenciado'
import type { TravaDosCampos } from '@/data/contador/useTravaDosCampos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoPercentual } from '@/data/ui/formulario/CampoPercentual'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { type FamiliaInss, familiasInss, valorDaLista } from '../../fatura/fatos'
import { calcularRetencoes } from '../../retencoes/calcularRetencoes'
import { cobravaPelaRegraAntiga } from '../../retencoes/mudancaDaRetencao'
import { textoDaRetencaoDoOrgaoFederal } from '../../retencoes/parametrosLegais'
import { marcarRetencao } from '../../retencoes/regra'
import type { RegraDeRetencao } from '../../retencoes/tipos'
import { AvisoDaRegraDeRetencao } from '../AvisoDaRegraDeRetencao'
import { vencimentoPeloDia } from '../calendarioDeFaturamento'
import { DeducoesDoContrato, type PropsDaRegra } from './DeducoesDoContrato'
import type { PropsDaSecao } from './formularioDoContrato'

/**
 * Labels for the INSS service types. The Record type makes a family added to FamiliaInss fail to
 * compile until it has a label here.
 */
const FAMILIAS: Record<FamiliaInss, string> = {
  geral: 'Vigilância, portaria e demais serviços',
  limpeza: 'Limpeza',
  'limpeza-hospitalar': 'Limpeza hospitalar',
  'transporte-passageiros': 'Transporte de passageiros',
  monitoramento: 'Monitoramento eletrônico (sem INSS)',
}

/** Depois do INSS e dos que o órgão federal troca por uma retenção única. */
const OUTROS_TRIBUTOS = TRIBUTOS.filter(tributo => !['inss', 'pcc', 'irrf'].includes(tributo))

type PropsComTrava = PropsDaRegra & { trava: TravaDosCampos }

/**
 * One tax as a checkbox, its rate when marked, and the lock's note if there is one. Marking goes
 * through marcarRetencao instead of setting the flag directly, and that call is also told whether
 * pccPela is locked; the rate is a plain change of one field.
 */
function LinhaDoTributo({ tributo, regra, ajustar, trava }: PropsComTrava & { tributo: TributoRetido }) {
  const { rotulo } = TRIBUTOS_RETIDOS[tributo]
  // Field names are built from the tax key: 'inss' gives inssRetido and inssPct. The same names,
  // prefixed with "retencoes.", are the keys asked of the lock, so renaming a field of the rule
  // affects both.
  const [retido, pct] = [`${tributo}Retido`, `${tributo}Pct`] as const
  // When PCC follows the law, the rate depends on the payment day, so the field for a fixed one is
  // hidden.
  const pelaLei = tributo === 'pcc' && regra.pccPela === 'lei'
  return (
    <div className="grid grid-cols-[minmax(0,1fr)_7rem] items-start gap-x-4 sm:max-w-md">
      <LinhaDeMarcar
        checked={regra[retido]}
        disabled={trava.travado(`retencoes.${retido}`)}
        aoMudar={marcado => ajustar(marcarRetencao(regra, retido, marcado, trava.travado('retencoes.pccPela')))}
      >
        Retém {rotulo}
      </LinhaDeMarcar>
      {regra[retido] && !pelaLei && (
        <CampoPercentual
          aria-label={`Alíquota de ${rotulo}`}
          value={regra[pct]}
          disabled={trava.travado(`retencoes.${pct}`)}
          aoMudar={valor => ajustar({ [pct]: valor })}
        />
      )}
      <div className="col-span-2 pl-6 empty:hidden">{notaDaTrava(trava, `retencoes.${retido}`)}</div>
    </div>
  )
}

/**
 * Draws the part that depends on the kind of client. With orgaoFederal on, the PCC and IRRF rows
 * give way to a single question about Siafi; otherwise both rows appear.
 */
function RetencoesFederais(props: PropsComTrava) {
  const { regra, ajustar } = props
  // A missing pagaPeloSiafi counts as yes, since only an explicit false clears the box.
  if (regra.orgaoFederal)
    return (
      <LinhaDeMarcar
        className="pl-6"
        checked={regra.pagaPeloSiafi !== false}
        aoMudar={pagaPeloSiafi => ajustar({ pagaPeloSiafi })}
        detalhe="Pelo Siafi não há dispensa dos valores abaixo de R$ 10,00."
      >
        O órgão paga pelo Siafi
      </LinhaDeMarcar>
    )
  // The choice to follow the law appears only while PCC is withheld, and is disabled when
  // seguirLei.pccPct is true or pccPela is locked. Switching to 'lei' changes pccPela alone, so
  // the typed pccPct stays in the rule and shows again on returning to 'campo'.
  return (
    <>
      <LinhaDoTributo tributo="pcc" {...props} />
      {regra.pccRetido && (
        <LinhaDeMarcar
          className="pl-6"
          checked={regra.pccPela === 'lei'}
          disabled={regra.seguirLei?.pccPct === true || props.trava.travado('retencoes.pccPela')}
          aoMudar={pelaLei => ajustar({ pccPela: pelaLei ? 'lei' : 'campo' })}
          detalhe="4,65% até 2026; só a CSLL, de 1%, nos pagamentos a partir de 2027."
        >
          Seguir a lei do dia do pagamento
        </LinhaDeMarcar>
      )}
      <LinhaDoTributo tributo="irrf" {...props} />
    </>
  )
}

interface Props extends PropsDaSecao {
  cliente: Cliente | undefined
  trava: TravaDosCampos
  /** O início do contrato como está guardado; vazio no que ainda não se cadastrou. */
  comecou: Dia | undefined
}

/**
 * The main switch sends only its own flag, so turning it off hides the fields without this
 * component clearing the rule. For a client registered as a federal body, the reminder stays until
 * the switch is on and orgaoFederal is marked; one without the other is not enough.
 */
export function SecaoDasRetencoes({ form, mudar, cliente, trava, comecou }: Props) {
  const base = useFonteDaBase()
  const { retencoes: regra, retencoesLigadas, valorMensalCentavos: bruto } = form
  // Each call starts from the rule of the current render and sends a whole new one. Changes that
  // belong together must go in a single call, or the second would overwrite the first.
  const ajustar = (mudanca: Partial<RegraDeRetencao>) => mudar({ retencoes: { ...regra, ...mudanca } })
  const props = { regra, ajustar, trava }
  const retidos = TRIBUTOS.map(tributo => `${tributo}Retido` as const)
  // The main switch is locked when a tax that is withheld now has its flag locked. A lock on an
  // unmarked tax does not count: with inssRetido on and free, and irrfRetido off and locked, the
  // switch still works.
  const doContador = trava.algumTravado(retidos.filter(campo => regra[campo]).map(campo => `retencoes.${campo}`))
  // The example invoice is issued today and due in the current month on the contract's due day;
  // slice(0, 7) keeps just the year and month of today's date.
  const datas = { emissao: hoje(), vencimento: vencimentoPeloDia(hoje().slice(0, 7), form.diaVencimento) }
  // Computed even while the switch is off, though shown only when it is on. A zero monthly value
  // hides the totals line, but pending items and notices are still listed.
  const conta = calcularRetencoes(bruto, regra, datas, base)
  return (
    <SecaoDoFormulario id="retencoes" titulo="Retenções">
      <LinhaDeMarcar
        checked={retencoesLigadas}
        disabled={doContador}
        aoMudar={ligadas => mudar({ retencoesLigadas: ligadas })}
      >
        O cliente retém tributos na nota
      </LinhaDeMarcar>
      {cliente?.tipoTomador === 'orgao_federal' && !(retencoesLigadas && regra.orgaoFederal) && (
        <NotaDoFormulario tom="atencao">
          O cadastro diz que este cliente é órgão federal: marque a retenção dele aqui.
        </NotaDoFormulario>
      )}
      {retencoesLigadas && (
        <>
          <div className="flex flex-col gap-1">
            <LinhaDoTributo tributo="inss" {...props} />
            <LinhaDeMarcar
              checked={!!regra.orgaoFederal}
              aoMudar={orgaoFederal => ajustar({ orgaoFederal })}
              detalhe={regra.orgaoFederal && textoDaRetencaoDoOrgaoFederal(base)}
            >
              Retenção única de órgão federal
            </LinhaDeMarcar>
            <RetencoesFederais {...props} />
            {OUTROS_TRIBUTOS.map(tributo => (
              <LinhaDoTributo key={tributo} tributo={tributo} {...props} />
            ))}
          </div>
          {regra.inssRetido && (
            <>
              <GradeDoFormulario minimo="20rem">
                <CampoForm label="Tipo de serviço para o INSS">
                  <Selecao
                    value={regra.familia}
                    aoEscolher={familia => ajustar({ familia: valorDaLista(familiasInss, familia) ?? 'geral' })}
                    opcoes={familiasInss.map(familia => ({ id: familia, nome: FAMILIAS[familia] }))}
                  />
                </CampoForm>
              </GradeDoFormulario>
              <LinhaDeMarcar checked={regra.preveMaterial} aoMudar={preveMaterial => ajustar({ preveMaterial })}>
                O contrato prevê material ou equipamento
              </LinhaDeMarcar>
              <DeducoesDoContrato {...props} brutoCentavos={bruto} />
            </>
          )}
          {bruto > 0 && (
            <p className="text-sm font-medium text-slate-900 tabular-nums">
              Num mês cheio: retido {formatarCentavos(conta.totalRetidoCentavos)}, líquido{' '}
              {formatarCentavos(conta.liquidoCentavos)}.
            </p>
          )}
          {[...conta.pendencias, ...conta.avisos].map(texto => (
            <NotaDoFormulario key={texto}>{texto}</NotaDoFormulario>
          ))}
          {cobravaPelaRegraAntiga({ vigenciaInicio: comecou }) && (
            <AvisoDaRegraDeRetencao brutoCentavos={bruto} cfg={regra} datas={datas} />
          )}
        </>
      )}
    </SecaoDoFormulario>
  )
}
