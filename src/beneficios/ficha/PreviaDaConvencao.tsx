/*
 * Previews the next benefit purchase for the person being edited: where the rules come from, how
 * much goes on each meal voucher, and how transport is discounted. The hook gathers vacations,
 * absences, zeroed schedules and the union rule, and combines them with the form in
 * compraComoEsta. The result is computed even while the reads are incomplete, so the section must
 * check error and loading before showing any amount. A failure in the union rule is treated apart:
 * it adds a notice and the preview continues.
 */
import { onde } from '@nuvem/cliente/banco'
import { useFeriasDaPessoa } from '@/afastamentos/ferias/ficha/useFeriasDaFicha'
import { useOcorrencias } from '@/cadastro/equipe/useOcorrencias'
import type { FichaAberta, PropsDaAba } from '@/cadastro/ficha/tipos'
import { mesAnoDaAgenda } from '@/data/base/agenda'
import { fonteDaBase } from '@/data/base/fonte'
import { alvoDaTrava } from '@/data/gravacao/travas'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { QuadroDaTrava } from '@/data/ui/avisos/QuadroDaTrava'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { podeVerEscalasZeradas } from '@/sessao/permissoes/direitos'
import { type CompraDoMes, competenciaDoProximoPedido, fichaMarca, type ValeDaCompra } from '../compraDeBeneficio'
import { useAusenciasDoVale } from '../politica/useAusenciasDoVale'
import type { TipoDeVale } from '../tipos'
import { useReguaSindical } from '../useReguaSindical'
import { compraComoEsta } from './compraComoEsta'
import { travaDoVale } from './travaDoVale'

/**
 * Tells which source decided the values. When the policy fell back, only the reason is shown,
 * since the values then come from the profile. Otherwise it names the conventions in the order
 * used, and then the union instrument if one resolved the case, or the category and the place of
 * the post if not.
 */
function Origem({ politica }: CompraDoMes) {
  const { recuo, porQueRecuo, usadas, categoria, local, resolucao } = politica
  if (recuo) return <Aviso>Sem convenção: {porQueRecuo}. Os valores saem do perfil de benefício escolhido acima.</Aviso>
  // Only the first convention's registration is shown, and the optional access covers an empty
  // list.
  const registro = usadas[0]?.registro
  // Warns that the place was assumed from the environment because the post does not say where it
  // is, which may affect the convention found.
  const praca = local.origem === 'ambiente' ? ' (praça padrão — o posto não diz onde fica)' : ''
  return (
    <div>
      <p className="font-medium text-slate-900">
        {usadas.map(({ nome }) => nome).join(' → ')}
        {registro && ` · registro ${registro}`}
      </p>
      <p className="text-sm text-slate-600">
        {resolucao.instrumento
          ? `pela régua dos sindicatos: ${resolucao.instrumento}`
          : `${categoria.porque} · posto em ${local.municipio}/${local.uf}${praca}`}
      </p>
    </div>
  )
}

const Conta = ({ linhas }: { linhas: readonly string[] }) => (
  <ul className="mt-0.5 text-sm text-slate-600">
    {linhas.map(linha => (
      <li key={linha}>{linha}</li>
    ))}
  </ul>
)

interface PropsDoVale {
  tipo: TipoDeVale
  vale: ValeDaCompra
  /** A conta dos dias, quando algum não dá o vale. */
  dias: string | null
  /**
   * Target under which the lock is identified in QuadroDaTrava.
   */
  alvo: string
}

const ROTULOS = { VR: 'Vale-refeição', VA: 'Vale-alimentação' }
/**
 * Lock names by voucher type; they have to match the identifiers that QuadroDaTrava knows.
 */
const TRAVAS_DO_VALE = { VR: 'beneficio.vr-sem-valor', VA: 'beneficio.va-sem-valor' }

/**
 * Has three outcomes: a positive value with its calculation, a lock when the reason for the zero
 * calls for one, or a plain zero. The plain zero is written out only for VR; a VA without value
 * and without lock renders nothing.
 */
function Vale({ tipo, vale, dias, alvo }: PropsDoVale) {
  // The discount is always printed for VA, even at zero, but for VR only when there is one.
  const { carregarCentavos: brutoCentavos, coparticipacaoCentavos: descontoCentavos, explicacao } = vale
  if (brutoCentavos > 0)
    return (
      <div>
        <p className="text-slate-900 tabular-nums">
          {ROTULOS[tipo]}: <b>{formatarCentavos(brutoCentavos)}</b> no mês
          {(tipo === 'VA' || descontoCentavos > 0) && ` (desconto de ${formatarCentavos(descontoCentavos)})`}
        </p>
        <Conta linhas={dias ? [dias, ...explicacao] : explicacao} />
      </div>
    )
  // Reached only when the value is not positive; the reason in foraPorque decides whether that is
  // a problem to resolve or an expected zero.
  const trava = travaDoVale(tipo, vale.foraPorque)
  if (trava) return <QuadroDaTrava trava={TRAVAS_DO_VALE[tipo]} alvo={alvo} {...trava} />
  return tipo === 'VR' ? (
    <p className="text-slate-900">
      {ROTULOS[tipo]}: <span className="text-slate-600">Zero: {vale.foraPorque}</span>
    </p>
  ) : null
}

/**
 * Percentage of the base salary used when neither the convention nor the parameters give one.
 */
const VT_PADRAO_PCT = 6

interface PropsDoDesconto {
  vt: CompraDoMes['politica']['vt']
  vtDescontoPct: number | undefined
}

/**
 * The default applies only to undefined, so a parameter of 0 is respected and shown as 0%.
 */
function DescontoDoTransporte({ vt, vtDescontoPct = VT_PADRAO_PCT }: PropsDoDesconto) {
  // The convention comes first. If it says 3 and the parameter says 6, the result is 3; a
  // convention of 0 also stands, because ?? skips only null and undefined.
  const pct = vt?.descontoPct ?? vtDescontoPct
  return (
    <p className="text-slate-900">
      Vale-transporte:{' '}
      <span className="text-slate-600">
        {vt
          ? `desconto de ${percentualEmTexto(pct)} do salário-base, limitado ao custo (${vt.clausula}); teto arredondado para baixo — padrão, a confirmar com o contador.`
          : `desconto de ${percentualEmTexto(pct)} do salário-base (Parâmetros DP).`}
      </span>
    </p>
  )
}

/** A compra do mês que vem, pela ficha e pela escala como estão na tela. */
function useCompra(ficha: FichaAberta) {
  const { id, parametros } = ficha
  // One month for the whole preview: the absences' effects and the purchase must be computed for
  // the same competência.
  const competencia = competenciaDoProximoPedido()
  const ferias = useFeriasDaPessoa(id)
  const dela = onde('funcionarioId', '==', id ?? '')
  // Hooks cannot be skipped, so a record without an id reads semColecao instead of the real
  // collection. The same trick is used for the zeroed schedules below.
  const ausencias = useOcorrencias(id ? 'ocorrencias' : semColecao, dela)
  const { role, permissoes, isSuperAdmin } = useAuth()
  // Checked before asking for the collection, so a user without this right gets a preview without
  // zeroed schedules instead of a read error.
  const leZeradas = !!id && podeVerEscalasZeradas(role, permissoes, isSuperAdmin)
  const zeradas = useCollection(leZeradas ? 'escalas_zeradas' : semColecao, dela)
  // Depends on the absences read above, so it is recalculated when they arrive.
  const doVale = useAusenciasDoVale(competencia, ausencias.data)
  const sindical = useReguaSindical(parametros)
  // Receives the form along with the reads, which is why unsaved changes to the record already
  // alter the preview.
  const daCompra = compraComoEsta(
    ficha,
    competencia,
    {
      ferias: ferias.registros,
      ocorrencias: ausencias.data,
      zeradas: zeradas.data,
      regua: sindical.regua,
      efeitos: doVale.efeitos?.[id ?? ''],
      dizMotivosDeSaude: doVale.leMotivos,
    },
    fonteDaBase(),
  )
  // True while any of the five reads is pending. A partial result could show a full voucher for
  // days that an absence still to be loaded would take away.
  const carregando = [ferias, ausencias, zeradas, sindical, doVale].some(leitura => leitura.carregando)
  return {
    competencia,
    ...daCompra,
    carregando,
    erro: ferias.erro ?? ausencias.erro ?? zeradas.erro ?? doVale.erro,
    erroDaRegua: sindical.erro,
  }
}

export function PreviaDaConvencao({ ficha }: PropsDaAba) {
  const { competencia, compra, vtDescontoPct, carregando, erro, erroDaRegua } = useCompra(ficha)
  const { form, id } = ficha
  // A record not yet saved has no id, so its lock uses a fixed target name.
  const alvo = alvoDaTrava('funcionarios', id ?? 'nova-ficha')
  // The same warning can come from the policy, the days and the food calculation. The Set leaves
  // one of each, which also keeps the text unique as the React key.
  const avisos = [...new Set([compra.politica, compra.dias, compra.alimentacao].flatMap(parte => parte.avisos))]
  // The account of the days is shown only when some day was taken out. For VA it uses its own
  // explanation and, if there is none, the one for VR.
  const tirados = compra.dias.descontos.length > 0
  return (
    <SecaoDoFormulario
      id="previa-da-compra"
      titulo={`Convenção do benefício — compra de ${mesAnoDaAgenda(competencia)}`}
    >
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as férias e as ausências')} />
      ) : carregando ? (
        <Esqueleto linhas={2} altura="h-12" />
      ) : (
        <>
          {erroDaRegua && <Aviso>{erroDaRegua}</Aviso>}
          <Origem {...compra} />
          {form.usaVR && (
            <Vale tipo="VR" vale={compra.vr} dias={tirados ? compra.dias.explicacaoVR : null} alvo={alvo} />
          )}
          {fichaMarca(form, 'VA') && (
            <Vale
              tipo="VA"
              vale={compra.va}
              dias={tirados ? (compra.dias.explicacaoVA ?? compra.dias.explicacaoVR) : null}
              alvo={alvo}
            />
          )}
          {form.usaVT && <DescontoDoTransporte vt={compra.politica.vt} vtDescontoPct={vtDescontoPct} />}
          {avisos.length > 0 && (
            <ListaDeAvisos aVista={2}>
              {avisos.map(aviso => (
                <Aviso key={aviso}>{aviso}</Aviso>
              ))}
            </ListaDeAvisos>
          )}
          <p className="text-xs text-slate-600">
            Prévia do mês da compra pela escala desta ficha — a mesma conta da Central VT/VR. As convenções e o
            enquadramento do cargo ficam em Parâmetros DP.
          </p>
        </>
      )}
    </SecaoDoFormulario>
  )
}
