/*
 * Shows a post's day in a drawer, with the tally and the notices above a body that is either the
 * list of people or a form. Which one is shown depends on dia.painel, the state that useAcoesDoDia
 * holds and that the footer, the list and the forms all change. The post and the cell are looked
 * up in the agenda at each render, so the open drawer follows its changes.
 */
import { diaDaSemana } from '@/data/calendario/dias'
import { DIAS_DA_SEMANA, diaBr } from '@/data/calendario/textos'
import { comPontoFinal, primeiroNome } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { JanelaDaLotacao } from '../../lotar/JanelaDaLotacao'
import { JanelaDeNovaLotacao } from '../../lotar/JanelaDeNovaLotacao'
import { MenuDosPapeisDoPosto } from '../../relatorios/MenuDosPapeisDoPosto'
import { FormularioDaTroca } from '../../trocar/FormularioDaTroca'
import { FormularioDoRemanejo } from '../../trocar/FormularioDoRemanejo'
import { FormularioDaCobertura } from '../cobrir/FormularioDaCobertura'
import type { LugarNaAgenda } from '../gravarTurnos'
import { FormularioDaFalta } from './FormularioDaFalta'
import { PessoasDoDia, type PropsDoDia } from './PessoasDoDia'
import { PlacarDoDia } from './PlacarDoDia'
import { type AcoesDoDia, type ModoDoPainel, useAcoesDoDia } from './useAcoesDoDia'

/** Quem entra no formulário pelo teclado ouve de quem é; na cobertura, di-lo o primeiro campo. */
function deQuemE(painel: ModoDoPainel): string | undefined {
  if (painel.modo === 'falta') return `Falta de ${painel.pessoa.nome}`
  if (painel.modo === 'troca') return `Troca de ${painel.pessoa.nome}`
  // In the remaining modes the section gets no aria-label, as there is no single person to name or
  // the form says it itself.
  return painel.modo === 'remanejo' ? `Remanejo de ${painel.pessoa.nome}` : undefined
}

function Corpo(props: PropsDoDia & { dia: AcoesDoDia }) {
  const { agenda, posto, celula, pode, dia } = props
  const { painel } = dia
  // Replaces the whole state, so the person or allocation carried by the previous mode goes with
  // it.
  const voltar = () => dia.setPainel({ modo: 'lista' })
  // The first four cases take the place of the list, which is unmounted meanwhile. The default
  // keeps the list and, for two of its modes, opens a window on top of it.
  switch (painel.modo) {
    case 'falta':
      return (
        <BlocoDaJanela titulo={deQuemE(painel)}>
          <FormularioDaFalta
            naoVeio={painel.naoVeio}
            temFolha={painel.pessoa.vinculo !== 'freelancer'}
            podeAprovar={pode.aprovarFalta}
            gravando={dia.gravando}
            aoLancar={falta => dia.lancar(painel.pessoa, falta)}
            aoCancelar={voltar}
          />
        </BlocoDaJanela>
      )
    // The person is optional: the footer's button opens this mode with nobody to replace, and
    // cobertoId is then undefined.
    case 'avulso':
      return (
        <BlocoDaJanela titulo="Escalar só neste dia">
          <FormularioDaCobertura
            agenda={agenda}
            posto={posto}
            celula={celula}
            lotacoes={dia.lotacoes}
            cobertoId={painel.pessoa?.funcionarioId}
            aoSair={voltar}
          />
        </BlocoDaJanela>
      )
    // Besides returning to the list, this form can report through aoFicarPorPublicar that
    // something was left to publish; the reassignment below has no such exit.
    case 'troca':
      return (
        <FormularioDaTroca
          lotacao={painel.lotacao}
          dia={celula.data}
          aoConcluir={voltar}
          aoFicarPorPublicar={dia.deixarPorPublicar}
          aoCancelar={voltar}
        />
      )
    case 'remanejo':
      return <FormularioDoRemanejo lotacao={painel.lotacao} dia={celula.data} aoConcluir={voltar} aoCancelar={voltar} />
    // The swap and the reassignment also carry a lotacao, but they have returned by this point.
    // That is why testing for the key is enough here to recognise the mode that opens the
    // allocation window.
    default:
      return (
        <>
          <PessoasDoDia {...props} />
          {painel.modo === 'lotar' && (
            <JanelaDeNovaLotacao
              postoId={posto.id}
              aoFechar={voltar}
              recado={(nome, onde) => `${primeiroNome(nome)} entrou na escala de ${comPontoFinal(onde)}`}
            />
          )}
          {'lotacao' in painel && (
            <JanelaDaLotacao
              lotacao={painel.lotacao}
              aoFechar={voltar}
              recadoDaTransferencia={para =>
                `${primeiroNome(painel.pessoa.nome)} transferido(a) para ${comPontoFinal(para)}`
              }
            />
          )}
        </>
      )
  }
}

/**
 * Has to match the cases of Corpo that replace the list. A form mode missing from here would keep
 * the footer visible, and its buttons change the mode, which would discard what had been typed.
 * Being plain strings, the compiler does not notice an omission.
 */
const EM_FORMULARIO: readonly string[] = ['falta', 'avulso', 'troca', 'remanejo']

function PainelAberto({ aoFechar, ...props }: PropsDoDia & { aoFechar: () => void }) {
  const { agenda, posto, celula, pode } = props
  // The hook needs a real post and cell, which is why it lives in this inner component, mounted
  // only after PainelDoDia has found both.
  const dia = useAcoesDoDia(agenda, posto, celula, pode)
  const cliente = agenda.clienteDe.get(posto.clienteId)?.nome
  // The menu of papers is there for everyone, while the two buttons that change the roster require
  // pode.editar. The month is cut from the date: 2024-05-15 gives 2024-05.
  const rodape = (
    <>
      <MenuDosPapeisDoPosto posto={posto} mes={celula.data.slice(0, 7)} />
      {pode.editar && (
        <>
          <Botao variante="secundario" onClick={() => dia.setPainel({ modo: 'lotar' })}>
            Lotar no posto
          </Botao>
          <Botao onClick={() => dia.setPainel({ modo: 'avulso' })}>Escalar só neste dia</Botao>
        </>
      )}
    </>
  )
  // The tally and the notices stay in place while a form is open. The section around the body has
  // a tabIndex of -1, so it can receive focus from code without becoming a stop for the Tab key.
  return (
    <Gaveta
      aberto
      aoFechar={aoFechar}
      largura="max-w-[42rem]"
      titulo={posto.nome}
      subtitulo={[`${DIAS_DA_SEMANA[diaDaSemana(celula.data)]}, ${diaBr(celula.data)}`, cliente]
        .filter(Boolean)
        .join(' · ')}
      rodape={!EM_FORMULARIO.includes(dia.painel.modo) && rodape}
    >
      <div className="flex flex-col gap-3">
        <PlacarDoDia posto={posto} celula={celula} hoje={agenda.hoje} />
        {dia.porPublicar && (
          <Aviso
            papel="status"
            acoes={
              <Botao variante="escritorio" disabled={dia.gravando} onClick={dia.porPublicar.fazer}>
                Publicar
              </Botao>
            }
          >
            {dia.porPublicar.texto}
          </Aviso>
        )}
        {dia.desfazer && (
          <Aviso
            gravidade="certo"
            papel="status"
            acoes={
              <Botao variante="escritorio" disabled={dia.gravando} onClick={dia.desfazer.fazer}>
                Desfazer
              </Botao>
            }
          >
            {dia.desfazer.texto}
          </Aviso>
        )}
        <section tabIndex={-1} aria-label={deQuemE(dia.painel)} className="outline-none">
          <Corpo {...props} dia={dia} />
        </section>
      </div>
    </Gaveta>
  )
}

interface Props extends Omit<PropsDoDia, 'posto' | 'celula'> {
  /**
   * Only a post and a date, never the cell itself: a stored cell would stay as it was when the
   * drawer was opened.
   */
  lugar: LugarNaAgenda
  aoFechar: () => void
}

export function PainelDoDia({ lugar, ...props }: Props) {
  const linha = props.agenda.linhaDoPosto(lugar.postoId)
  const celula = linha?.celulas.find(({ data }) => data === lugar.data)
  // If the post or the date is no longer in the agenda, the drawer is unmounted, and the mode and
  // any form being filled in are lost with it.
  return linha && celula ? <PainelAberto {...props} posto={linha.posto} celula={celula} /> : null
}
