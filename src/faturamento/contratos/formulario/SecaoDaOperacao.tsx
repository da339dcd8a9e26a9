/*
 * Edits the functions contracted by the client, one card per line, with the fields, the text the
 * OS will carry and a notice when the schedule does not fit the legal limit. The list belongs to
 * the parent's form: each card receives its line and a trocar, which puts the new line in a copy
 * of the list and sends it up through mudar. Whether horario holds old typed text or text the
 * system composed is decided by temHorarioAntigo, both when the fields change and when the OS text
 * is shown.
 */
import { useParametrosDP } from '@/cadastro/parametros'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoAdicionar, BotaoRemover, CartaoDeLinha, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { resumoDaJornadaLegal } from '@/escalas/conferir/resumoDaJornadaLegal'
import { CATALOGO_DE_ESCALAS } from '@/escalas/jornada/catalogoDeEscalas'
import { escalaQueCabe } from '@/escalas/lotar/limiteLegal'
import type { LinhaPrevista } from '@/escalas/tipos'
import { horarioComposto, temHorarioAntigo } from '../horarioDaFuncao'
import type { PropsDaSecao } from './formularioDoContrato'

/**
 * The same object is appended for each added line, which works because edits copy the line before
 * changing it.
 */
const NOVA: LinhaPrevista = { funcao: '', quantidade: 1, escala: '', horaInicio: '', horaFim: '', horario: '' }

/**
 * Links the single datalist of the section to the Função field of each card, so both ends must use
 * this id.
 */
const LISTA_DE_CARGOS = 'cargos-do-contrato'

type PropsDaLinha = { linha: LinhaPrevista; trocar: (linha: LinhaPrevista) => void }

/**
 * Tells what the OS will print for the line. Without old typed text that is a plain note; with it,
 * the text stays editable, and the hint says whether a composed schedule will replace it on
 * saving.
 */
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

/** Quem for lotado assim é recusado depois, pessoa a pessoa; uma convenção pode permiti-lo. */
function ForaDaLei({ linha: { escala, horaInicio, horaFim } }: PropsDaLinha) {
  const dia = hoje()
  // Without an alternative that fits, the card shows no notice. A 6x1 from 07:00 to 15:20 gets
  // "5x2, 07:00 às 16:24", while a 12x36 from 07:00 to 19:00 or a line with no schedule stops
  // here.
  const outra = escalaQueCabe({ tipoJornada: escala, horaEntrada: horaInicio, horaSaida: horaFim }, dia)
  if (!outra) return null
  const { vigenteDe, limiteSemanalHoras, jaValendo } = resumoDaJornadaLegal([], dia)
  return (
    <AvisoEmLinha>
      {jaValendo ? 'Desde' : 'A partir de'} {diaBr(vigenteDe)} a lei limita a {limiteSemanalHoras} h e pede dois
      repousos por semana: ninguém entra nesta escala sem liberação. {outra.frase}
    </AvisoEmLinha>
  )
}

/**
 * Fields change the line through mudar, where the change is spread last and so wins over the
 * copied values. Quantity never goes below zero: "-3" becomes 0 through Math.max, blank or
 * unreadable text becomes 0 through the fallback, and a 0 is shown as an empty field.
 */
function CamposDaFuncao({ linha, trocar }: PropsDaLinha) {
  // O texto que o sistema compôs não pode passar por digitado à mão quando a escala muda.
  const mudar = (mudanca: Partial<LinhaPrevista>) =>
    trocar({ ...linha, horario: temHorarioAntigo(linha) ? linha.horario : '', ...mudanca })
  // The line's own escala joins the catalogue so that a stored value outside it still appears as
  // an option. The Set drops the repeat when the catalogue already has it, and the filter drops a
  // blank one, which the empty choice covers.
  const escalas = new Set([...CATALOGO_DE_ESCALAS.map(({ tipo }) => tipo), linha.escala].filter(Boolean))
  return (
    <GradeDoFormulario minimo="5rem">
      <CampoForm label="Função" className="col-span-2">
        <CampoTexto
          list={LISTA_DE_CARGOS}
          placeholder="Ex.: Porteiro"
          value={linha.funcao}
          aoMudar={funcao => mudar({ funcao })}
        />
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

export function SecaoDaOperacao({ form: { funcoes }, mudar }: PropsDaSecao) {
  // A cargo is suggested unless ativo is exactly false, so one without the flag still appears. The
  // datalist only suggests; another name can be typed.
  const { cargos } = useParametrosDP().config
  return (
    <SecaoDoFormulario id="operacao" titulo="Parâmetros da operação" descricao="As funções que o cliente contratou.">
      <datalist id={LISTA_DE_CARGOS}>
        {cargos.map(({ nome, ativo }) => ativo !== false && <option key={nome} value={nome} />)}
      </datalist>
      {funcoes.map((linha, i) => {
        // The index serves both as the card's key and as the place to replace or remove. with and
        // toSpliced return new arrays, leaving the form's current list untouched.
        const props: PropsDaLinha = { linha, trocar: nova => mudar({ funcoes: funcoes.with(i, nova) }) }
        return (
          <CartaoDeLinha
            key={i}
            titulo={linha.funcao || `Função ${i + 1}`}
            acoes={<BotaoRemover title="Remover" onClick={() => mudar({ funcoes: funcoes.toSpliced(i, 1) })} />}
          >
            <CamposDaFuncao {...props} />
            <HorarioNaOrdem {...props} />
            <ForaDaLei {...props} />
          </CartaoDeLinha>
        )
      })}
      <BotaoAdicionar onClick={() => mudar({ funcoes: [...funcoes, NOVA] })}>Adicionar função</BotaoAdicionar>
    </SecaoDoFormulario>
  )
}
