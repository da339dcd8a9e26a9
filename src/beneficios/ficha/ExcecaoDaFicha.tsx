/*
 * Edits the values that replace the profile's for one person. With no exception on the form it
 * shows only the button that starts one; after that, a change in a field builds a new copy of the
 * draft and trocar hands it to ficha.mudar. An undefined value means the profile's own, while zero
 * is a value in its own right. Typing money can also mark the voucher's box in the same change,
 * and the error shown comes from ficha.erros.
 */
import type { PropsDaAba } from '@/cadastro/ficha/tipos'
import type { ExcecaoDeBeneficio, Funcionario } from '@/cadastro/tipos'
import { formatarCentavosSemMoeda } from '@/data/texto/dinheiro'
import { centavosDigitados } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoAdicionar, BotaoRemover, CartaoDeLinha, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { fichaMarca } from '../compraDeBeneficio'
import { registrosDe } from '../transporte/valeTransporte'
import type { RascunhoDaExcecao } from './excecao'

/**
 * Ties a money field to its voucher and to the box that says the person receives it.
 * CampoDeDinheiro is derived from these keys, so a new money field has to be added here first.
 */
const VALE_DO_VALOR = {
  vtValorDiaCentavos: { vale: 'VT', marca: 'usaVT' },
  vrValorDiaCentavos: { vale: 'VR', marca: 'usaVR' },
  vaValorCentavos: { vale: 'VA', marca: 'usaVA' },
} as const
type CampoDeDinheiro = keyof typeof VALE_DO_VALOR
type CampoDeNumero = 'vrCoparticipacaoPct' | 'vaCoparticipacaoPct' | 'diasMes'

/**
 * Input above the maximum is ignored and the field keeps its value: with 10 in a percentage,
 * typing a 5 would make 105, so it stays at 10.
 */
const MAXIMOS: Record<CampoDeNumero, number> = { vrCoparticipacaoPct: 100, vaCoparticipacaoPct: 100, diasMes: 31 }

/** Vazio é o do perfil e zero é nenhum: apagar um "0,00" volta ao do perfil. */
function lerDinheiro(texto: string, antes: number | undefined): number | undefined {
  // Deleting one character of "0,00" leaves "0,0", which is shorter, so the value becomes
  // undefined. Read as digits it would be zero again, and the field could never be emptied.
  const apagando = antes === 0 && texto.length < formatarCentavosSemMoeda(0).length
  return !texto.trim() || apagando ? undefined : centavosDigitados(texto)
}

/** O que esta pessoa tem de diferente do perfil, com data e motivo. */
export function ExcecaoDaFicha({ ficha }: PropsDaAba) {
  const { form, mudar, erros } = ficha
  const excecao: RascunhoDaExcecao | undefined = form.beneficioExcecao
  // O rascunho só vira uma exceção inteira ao salvar, quando é conferido.
  const trocar = (nova: RascunhoDaExcecao | undefined, marcas?: Pick<Funcionario, 'usaVT' | 'usaVR' | 'usaVA'>) =>
    mudar({ ...marcas, beneficioExcecao: nova as ExcecaoDeBeneficio | undefined })
  // The draft starts with empty texts but is still an object, so the next render passes this test
  // and shows the form.
  if (!excecao)
    return <BotaoAdicionar onClick={() => trocar({ de: '', motivo: '' })}>Exceção para esta pessoa</BotaoAdicionar>

  const comRota = registrosDe(ficha.vale.trechos).length > 0
  const dinheiro = (campo: CampoDeDinheiro, rotulo: string) => {
    const valor = excecao[campo]
    // Zero needs a hint because it looks much like an empty field yet does the opposite: it
    // removes the benefit instead of following the profile.
    const doValor = valor === 0 ? 'zero tira o benefício' : undefined
    const { vale, marca } = VALE_DO_VALOR[campo]
    // Um valor ao lado de uma caixa em que ninguém mexeu não compraria nada.
    const digitar = (novo: number | undefined) => {
      // The box is marked only when nobody has answered it and fichaMarca does not already count
      // the voucher. With usaVR undefined and nothing else marking it, typing 3000 also sends
      // usaVR as true. An explicit false is left alone, and so is the box when the new value is
      // zero or empty.
      const emBranco = form[marca] === undefined && !fichaMarca(form, vale)
      trocar({ ...excecao, [campo]: novo }, novo && emBranco ? { [marca]: true } : {})
    }
    // With a registered route and a VT value filled in, this hint takes the place of the one about
    // zero, since the route's price is what counts.
    const pelaRota = comRota && campo === 'vtValorDiaCentavos' && valor !== undefined
    return (
      <CampoForm label={rotulo} hint={pelaRota ? 'com rota, vale o preço dela' : doValor}>
        <CampoTexto
          inputMode="numeric"
          placeholder="o do perfil"
          className="text-right tabular-nums"
          value={valor === undefined ? '' : formatarCentavosSemMoeda(valor)}
          aoMudar={texto => digitar(lerDinheiro(texto, valor))}
        />
      </CampoForm>
    )
  }
  const numero = (campo: CampoDeNumero, rotulo: string) => (
    <CampoForm label={rotulo}>
      <CampoTexto
        inputMode="numeric"
        placeholder="o do perfil"
        className="text-right tabular-nums"
        value={excecao[campo] ?? ''}
        aoMudar={texto => {
          // The test below is on the text, not the number: "0" is not empty and is stored as 0,
          // while an emptied field becomes undefined and follows the profile again.
          const digitos = texto.replace(/\D/g, '')
          // Quem digita 12,5 fica em 12, e não em 125.
          if (Number(digitos) <= MAXIMOS[campo]) trocar({ ...excecao, [campo]: digitos ? Number(digitos) : undefined })
        }}
      />
    </CampoForm>
  )
  // Removing the exception drops the whole draft but touches no box: one marked by typing a value
  // stays marked.
  return (
    <CartaoDeLinha
      titulo="Exceção para esta pessoa"
      resumo="Vale no lugar do que está no perfil. O que ficar vazio continua como no perfil."
      acoes={<BotaoRemover onClick={() => trocar(undefined)} />}
      destaque={erros.beneficioExcecao ? 'erro' : undefined}
    >
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="A partir de">
          <CampoMes valor={excecao.de} aoMudar={de => trocar({ ...excecao, de })} />
        </CampoForm>
        <CampoForm label="Até">
          <CampoMes
            vazio="Sem fim"
            valor={excecao.ate}
            aoMudar={ate => trocar({ ...excecao, ate: ate || undefined })}
          />
        </CampoForm>
        {dinheiro('vtValorDiaCentavos', 'VT por dia')}
        {dinheiro('vrValorDiaCentavos', 'VR por dia')}
        {dinheiro('vaValorCentavos', 'VA')}
        <CampoForm label="VA é por">
          <Selecao
            value={excecao.vaUnidade ?? ''}
            aoEscolher={vaUnidade =>
              trocar({ ...excecao, vaUnidade: (vaUnidade || undefined) as RascunhoDaExcecao['vaUnidade'] })
            }
            vazio="Como no perfil"
            opcoes={{ dia: 'Dia', mes: 'Mês' }}
          />
        </CampoForm>
        {numero('vrCoparticipacaoPct', 'Desconto do VR (%)')}
        {numero('vaCoparticipacaoPct', 'Desconto do VA (%)')}
        {numero('diasMes', 'Dias por mês')}
        <CampoForm label="Motivo" required className={CAMPO_INTEIRO} hint="Fica no histórico da ficha.">
          <CampoTexto value={excecao.motivo ?? ''} aoMudar={motivo => trocar({ ...excecao, motivo })} />
        </CampoForm>
      </GradeDoFormulario>
      {erros.beneficioExcecao && <NotaDoFormulario tom="erro">{erros.beneficioExcecao}</NotaDoFormulario>}
    </CartaoDeLinha>
  )
}
