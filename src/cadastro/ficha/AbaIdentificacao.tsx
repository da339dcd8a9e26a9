import { formatarCpf } from '../../data/texto/documento'
import { mascaraDeTelefone } from '../../data/texto/telefone'
import { GradeDoFormulario, SecaoDoFormulario } from '../../data/ui/formulario/secoes'
import { SecaoDaPagina } from '../../data/ui/pagina/Pagina'
import { TextoDaFicha } from './campos'
import type { PropsDaAba } from './contrato'

export const AbaIdentificacao = ({ ficha }: PropsDaAba) => (
  <SecaoDaPagina>
    <fieldset disabled={!ficha.pode.editar}>
      <SecaoDoFormulario id="identificacao" titulo="Quem é">
        <GradeDoFormulario>
          <TextoDaFicha ficha={ficha} campo="nome" rotulo="Nome completo" required />
          <TextoDaFicha ficha={ficha} campo="matricula" rotulo="Matrícula" />
          {ficha.pode.lerTudo && (
            <>
              <TextoDaFicha
                ficha={ficha}
                campo="cpf"
                rotulo="CPF"
                inputMode="numeric"
                escrever={texto => formatarCpf(texto).slice(0, 14)}
              />
              <TextoDaFicha ficha={ficha} campo="tel" rotulo="Telefone" inputMode="tel" escrever={mascaraDeTelefone} />
              <TextoDaFicha ficha={ficha} campo="email" rotulo="E-mail" type="email" />
            </>
          )}
        </GradeDoFormulario>
      </SecaoDoFormulario>
    </fieldset>
  </SecaoDaPagina>
)
