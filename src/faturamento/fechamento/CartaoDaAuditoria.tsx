/*
 * Form for what makes an invoice stop in triage before it goes out: marks to tick and numeric
 * thresholds, all edited as one set of values through useSecaoDoControle. Two tables supply most
 * of the rows, and the remaining marks are written out in the card itself. limiarVale judges each
 * threshold both for the message under its field and for the save button, so one value out of
 * range also holds back the changes made to the marks.
 */
import type { ComponentProps } from 'react'
import { CampoForm, comoCampo } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { LIMITES_DA_AUDITORIA, type LimiarDaAuditoria } from '../emitir/configDaAuditoria'
import type { ConfigDaAuditoria } from './controle'
import { useSecaoDoControle } from './useSecaoDoControle'

/**
 * With as const each chave keeps its literal type, which is what lets marca accept it as a key of
 * the settings; as plain strings they wouldn't compile.
 */
const GATILHOS_DA_TRIAGEM = [
  {
    chave: 'primeiraFatura',
    rotulo: 'A primeira fatura de cada contrato',
    dica: 'Contrato novo sempre passa por alguém antes de cobrar.',
  },
  {
    chave: 'itemSumido',
    rotulo: 'Posto que estava na última fatura e sumiu',
    dica: 'Na medição: o posto não foi medido este mês.',
  },
  {
    chave: 'retencaoMudou',
    rotulo: 'Retenção que mudou (tipo ou alíquota)',
    dica: 'INSS, PIS/COFINS/CSLL, IRRF ou ISS diferentes da última fatura.',
  },
  {
    chave: 'competenciaForaDeOrdem',
    rotulo: 'Competência fora de ordem ou mês pulado',
    dica: 'Já há fatura de mês posterior, ou um mês ficou sem fatura.',
  },
] as const

interface Limiar {
  chave: LimiarDaAuditoria
  rotulo: string
  dica: string
  unidade: string
}

/**
 * A threshold left out of this list gets no field and isn't checked before saving. Each chave also
 * needs its entry in LIMITES_DA_AUDITORIA, from which the range is read.
 */
const LIMIARES: readonly Limiar[] = [
  { chave: 'variacaoTotalPct', rotulo: 'Variação do total', dica: 'Sobre a última fatura.', unidade: '%' },
  { chave: 'variacaoItemPct', rotulo: 'Variação de um posto', dica: 'Sobre a última medição.', unidade: '%' },
  { chave: 'saltoMultiplo', rotulo: 'Salto de valor', dica: 'Pega o zero a mais.', unidade: 'vezes' },
  { chave: 'glosaAcimaPct', rotulo: 'Glosa acima de', dica: 'Sobre o valor previsto.', unidade: '%' },
]

/**
 * Both ends are allowed. NaN fails both comparisons, so an emptied field counts as out of range.
 */
const limiarVale = (chave: LimiarDaAuditoria, valor: number): boolean =>
  valor >= LIMITES_DA_AUDITORIA[chave].min && valor <= LIMITES_DA_AUDITORIA[chave].max

interface PropsDoLimiar extends Limiar {
  valor: number
  soLeitura: boolean
  aoMudar: (valor: number) => void
}

/**
 * unidade is taken out of the props so that it doesn't reach the input as an attribute. The others
 * are spread last, so a type or className from the caller replaces the one set here.
 */
const CampoComUnidade = comoCampo(({ unidade, ...resto }: ComponentProps<typeof CampoTexto> & { unidade: string }) => (
  <div className="flex items-center gap-2 text-sm text-slate-600">
    <CampoTexto type="number" className="w-24" {...resto} />
    {unidade}
  </div>
))

/**
 * An emptied number input reports NaN, which is kept as the value and shown again as '', so the
 * person can clear the field and type another number. Turning it into 0 would put a digit back
 * while they type.
 */
function CampoDoLimiar({ chave, rotulo, dica, unidade, valor, soLeitura, aoMudar }: PropsDoLimiar) {
  const { min, max } = LIMITES_DA_AUDITORIA[chave]
  // false, meaning no error, when the value is in range. The minimum is written the Brazilian way
  // because it may have decimals: 1.5 reads "1,5".
  const erro = !limiarVale(chave, valor) && `De ${min.toLocaleString('pt-BR')} a ${max}.`
  return (
    <CampoForm label={rotulo} hint={dica} error={erro}>
      <CampoComUnidade
        unidade={unidade}
        min={min}
        max={max}
        step={chave === 'saltoMultiplo' ? 0.1 : 1}
        readOnly={soLeitura}
        value={Number.isNaN(valor) ? '' : valor}
        onChange={({ target }) => aoMudar(target.valueAsNumber)}
      />
    </CampoForm>
  )
}

export function CartaoDaAuditoria({ auditoria, podeMudar }: { auditoria: ConfigDaAuditoria; podeMudar: boolean }) {
  const { valores, mudar, podeSalvar, salvarSecaoDoControle } = useSecaoDoControle('auditoria', auditoria)
  // Looks at every threshold even when ligada is off, so a bad number blocks saving in that case
  // too.
  const validos = LIMIARES.every(({ chave }) => limiarVale(chave, valores[chave]))
  // Leaving out the threshold keys leaves the ones that hold a yes or no, so the value can go
  // straight into checked. It is called as a function and not rendered as a component, which is
  // why the key for the mapped rows is set in here.
  const marca = (chave: Exclude<keyof ConfigDaAuditoria, LimiarDaAuditoria>, rotulo: string, dica: string) => (
    <LinhaDeMarcar
      key={chave}
      checked={valores[chave]}
      disabled={!podeMudar}
      detalhe={dica}
      aoMudar={marcado => mudar({ [chave]: marcado })}
    >
      {rotulo}
    </LinhaDeMarcar>
  )
  return (
    <Cartao>
      <CabecalhoDoCartao
        apoio="O que faz uma fatura parar em triagem antes de sair."
        acoes={
          podeMudar && (
            <Botao variante="secundario" disabled={!podeSalvar || !validos} onClick={salvarSecaoDoControle}>
              Gravar os limiares
            </Botao>
          )
        }
      >
        Auditoria das faturas
      </CabecalhoDoCartao>
      <div className="flex flex-col gap-3">
        {marca('ligada', 'Auditar antes de emitir', 'Compara cada fatura com a anterior do mesmo contrato.')}
        <GradeDoFormulario minimo="13rem">
          {LIMIARES.map(limiar => (
            <CampoDoLimiar
              key={limiar.chave}
              {...limiar}
              valor={valores[limiar.chave]}
              soLeitura={!podeMudar}
              aoMudar={valor => mudar({ [limiar.chave]: valor })}
            />
          ))}
        </GradeDoFormulario>
        {GATILHOS_DA_TRIAGEM.map(({ chave, rotulo, dica }) => marca(chave, rotulo, dica))}
        {marca(
          'segurarAutomaticas',
          'Segurar as automáticas',
          'A que sairia sozinha fica prevista se cair em triagem.',
        )}
      </div>
    </Cartao>
  )
}
