import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoAdicionar, BotaoRemover, CartaoDeLinha, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { CATALOGO_DE_ESCALAS } from '@/escalas/jornada/catalogoDeEscalas'
import type { LinhaPrevista } from '@/escalas/tipos'
import { horarioComposto, temHorarioAntigo } from '../horarioDaFuncao'
import type { PropsDaSecao } from './formularioDoContrato'

const NOVA: LinhaPrevista = { funcao: '', quantidade: 1, escala: '', horaInicio: '', horaFim: '', horario: '' }

type PropsDaLinha = { linha: LinhaPrevista; trocar: (linha: LinhaPrevista) => void }

function HorarioNaOrdem({ linha, trocar }: PropsDaLinha) {
  const composto = horarioComposto(linha)
  if (!temHorarioAntigo(linha))
    return (
      <NotaDoFormulario>
        {composto
          ? `Sai na OS e na escala como ${composto}`
          : 'Sem escala nem horário — a OS sai com um traço nesta linha.'}
      </NotaDoFormulario>
    )
  const dica = composto
    ? `Ao salvar, a OS passa a dizer "${composto}" no lugar desta frase.`
    : 'Texto digitado à mão, de antes de a escala ser escolhida. Continua valendo na OS enquanto escala e horário estiverem em branco.'
  return (
    <CampoForm label="Horário do contrato antigo" hint={dica}>
      <CampoTexto value={linha.horario} aoMudar={horario => trocar({ ...linha, horario })} />
    </CampoForm>
  )
}

function CamposDaFuncao({ linha, trocar }: PropsDaLinha) {
  // O texto que o sistema compôs não pode passar por digitado à mão quando a escala muda.
  const mudar = (mudanca: Partial<LinhaPrevista>) =>
    trocar({ ...linha, horario: temHorarioAntigo(linha) ? linha.horario : '', ...mudanca })
  const escalas = new Set([...CATALOGO_DE_ESCALAS.map(({ tipo }) => tipo), linha.escala].filter(Boolean))
  return (
    <GradeDoFormulario minimo="5rem">
      <CampoForm label="Função" className="col-span-2">
        <CampoTexto placeholder="Ex.: Porteiro" value={linha.funcao} aoMudar={funcao => mudar({ funcao })} />
      </CampoForm>
      <CampoForm label="Escala" className="col-span-2">
        <Selecao
          value={linha.escala}
          aoEscolher={escala => mudar({ escala })}
          vazio="-- não definida --"
          opcoes={[...escalas]}
        />
      </CampoForm>
      <CampoForm label="Qtd">
        <CampoTexto
          type="number"
          min={1}
          value={linha.quantidade || ''}
          aoMudar={quantidade => mudar({ quantidade: Math.max(0, Number(quantidade) || 0) })}
        />
      </CampoForm>
      <CampoForm label="Entrada">
        <CampoHora value={linha.horaInicio} aoMudar={horaInicio => mudar({ horaInicio })} />
      </CampoForm>
      <CampoForm label="Saída">
        <CampoHora value={linha.horaFim} aoMudar={horaFim => mudar({ horaFim })} />
      </CampoForm>
    </GradeDoFormulario>
  )
}

export const SecaoDaOperacao = ({ form: { funcoes }, mudar }: PropsDaSecao) => (
  <SecaoDoFormulario id="operacao" titulo="Parâmetros da operação" descricao="As funções que o cliente contratou.">
    {funcoes.map((linha, i) => {
      const props: PropsDaLinha = { linha, trocar: nova => mudar({ funcoes: funcoes.with(i, nova) }) }
      return (
        <CartaoDeLinha
          key={i}
          titulo={linha.funcao || `Função ${i + 1}`}
          acoes={<BotaoRemover title="Remover" onClick={() => mudar({ funcoes: funcoes.toSpliced(i, 1) })} />}
        >
          <CamposDaFuncao {...props} />
          <HorarioNaOrdem {...props} />
        </CartaoDeLinha>
      )
    })}
    <BotaoAdicionar onClick={() => mudar({ funcoes: [...funcoes, NOVA] })}>Adicionar função</BotaoAdicionar>
  </SecaoDoFormulario>
)
