/*
 * Builds the settings tab of the fleet, one card per subject, each with its own draft and its own
 * save button. In the two cards defined here the settings become form text, the text is checked,
 * and only then is it converted back to be saved. The conversions and limits live in the
 * neighbouring modules, so these components only connect them to the fields. Saving one card
 * leaves the drafts of the others alone.
 */
import { soDigitos } from '@/data/texto/basico'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunhoAoVivo } from '@/data/ui/formulario/useRascunhoAoVivo'
import { SeletorDePessoas } from '@/data/ui/pessoas/SeletorDePessoas'
import type { PropsDaAba } from '../cadastrar/FrotaPage'
import { usePessoasDaEquipe } from '../cadastrar/usePessoasDaEquipe'
import type { ConfigDaFrota } from '../tipos'
import { avisosAGravar, errosDosAvisos, formularioDosAvisos } from './avisos'
import { CartaoDaPintura } from './CartaoDaPintura'
import { CartaoDeAjuste } from './CartaoDeAjuste'
import { CartaoDosModelos } from './CartaoDosModelos'
import { errosDaMensal, formularioDaMensal, mensalAGravar } from './mensal'
import { useGravarAjuste } from './useGravarAjuste'

/**
 * The value is text, not a number, so that the field can be empty while someone retypes it.
 */
interface PropsDoNumero {
  rotulo: string
  valor: string
  erro?: string | false | null
  dica?: string
  aoMudar: (texto: string) => void
}

/**
 * Drops everything but digits as one types, so signs, commas and dots never reach the form. Five
 * characters are enough for the largest limit announced below, 20.000, which is held as '20000'.
 * Ranges are not enforced here but by each card's error check.
 */
const Numero = ({ rotulo, valor, erro, dica, aoMudar }: PropsDoNumero) => (
  <CampoForm label={rotulo} error={erro} hint={dica}>
    <CampoTexto value={valor} inputMode="numeric" maxLength={5} aoMudar={texto => aoMudar(soDigitos(texto))} />
  </CampoForm>
)

function CartaoDaMensal({ config }: { config: ConfigDaFrota }) {
  const pessoas = usePessoasDaEquipe()
  const { salvar, gravando } = useGravarAjuste()
  // The draft starts from the saved settings and keeps 'aoAbrir', the values it started from,
  // beside what is being edited.
  const { form, aoAbrir, alterado, mudar, descartar } = useRascunhoAoVivo(formularioDaMensal(config))
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaMensal(form))
  return (
    <CartaoDeAjuste
      titulo="Vistoria mensal"
      apoio="De quanto em quanto tempo cada carro é conferido com calma, e quem o faz."
      mudou={alterado}
      salvando={gravando}
      aoDescartar={descartar}
      aoSalvar={async () => {
        // Stops before anything is written when some field is wrong; the messages then appear in
        // the fields through 'erros'.
        if (cobrarErros()) return
        // The values from the opening and the current ones go through the same conversion, so the
        // two can be compared like for like. The draft is dropped only after a successful save: on
        // failure, what was typed stays on screen for another try.
        if (await salvar(mensalAGravar(aoAbrir), mensalAGravar(form), 'Vistoria mensal salva.')) descartar()
      }}
    >
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <Numero
          rotulo="A cada quantos dias"
          valor={form.intervaloDias}
          erro={erros.intervaloDias}
          aoMudar={intervaloDias => mudar({ intervaloDias })}
        />
        <Numero
          rotulo="Avisar quantos dias antes"
          valor={form.avisoAntesDias}
          erro={erros.avisoAntesDias}
          aoMudar={avisoAntesDias => mudar({ avisoAntesDias })}
        />
      </GradeDoFormulario>
      <GrupoForm label="Quem faz a mensal">
        <SeletorDePessoas
          pessoas={pessoas}
          escolhidas={form.responsaveis}
          aoMudar={responsaveis => mudar({ responsaveis })}
          vazio="Ninguém escolhido: fazem-na os responsáveis pela frota."
        />
      </GrupoForm>
    </CartaoDeAjuste>
  )
}

/**
 * Follows the same path as the monthly card, with its own conversions.
 */
function CartaoDosAvisos({ config }: { config: ConfigDaFrota }) {
  const { salvar, gravando } = useGravarAjuste()
  const { form, aoAbrir, alterado, mudar, descartar } = useRascunhoAoVivo(formularioDosAvisos(config))
  // Receives a function rather than a result, so the check can be made on the form as it stands.
  // The limits quoted in the hints below are only text: whoever changes one in the check must
  // change its hint too.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDosAvisos(form))
  return (
    <CartaoDeAjuste
      titulo="Quando o sistema avisa"
      apoio="Dos documentos e serviços que vencem, e do carro que gasta mais do que devia."
      mudou={alterado}
      salvando={gravando}
      aoDescartar={descartar}
      aoSalvar={async () => {
        if (cobrarErros()) return
        // The order matters: discarding before the answer would lose the edits if the save failed.
        if (await salvar(avisosAGravar(aoAbrir), avisosAGravar(form), 'Avisos da frota salvos.')) descartar()
      }}
    >
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <Numero
          rotulo="Dias antes de vencer"
          valor={form.dias}
          erro={erros.dias}
          dica="De 1 a 120."
          aoMudar={dias => mudar({ dias })}
        />
        <Numero
          rotulo="Km antes de vencer"
          valor={form.km}
          erro={erros.km}
          dica="De 100 a 20.000."
          aoMudar={km => mudar({ km })}
        />
        <Numero
          rotulo="Tolerância do consumo (%)"
          valor={form.toleranciaConsumoPct}
          erro={erros.toleranciaConsumoPct}
          dica="Quanto o carro pode gastar acima do previsto: de 0 a 60."
          aoMudar={toleranciaConsumoPct => mudar({ toleranciaConsumoPct })}
        />
      </GradeDoFormulario>
    </CartaoDeAjuste>
  )
}

/**
 * The painting preview uses the first active car. When there is none, find gives undefined and the
 * card falls back to its own default vehicle.
 */
export const AbaDeAjustes = ({ frota: { config, veiculos } }: PropsDaAba) => (
  <>
    <CartaoDaMensal config={config} />
    <CartaoDosAvisos config={config} />
    <CartaoDosModelos config={config} />
    <CartaoDaPintura exemplo={veiculos.find(({ situacao }) => situacao === 'ativo')} />
  </>
)
