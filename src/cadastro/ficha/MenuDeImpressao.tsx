/*
 * Builds the print menu of a ficha and opens the chosen paper. The papers come from the stored
 * ficha, never from unsaved edits, and the menu warns when the two differ. Each printing item
 * hands `mostrar` a function that assembles the paper, so opening the window and reporting
 * failures happen in one place. The disciplinary item opens a dialog instead. Without
 * `pode.lerTudo`, only the registration form without salary is offered.
 */
import { Printer } from 'lucide-react'
import { useState } from 'react'
import { papelTermoOpcaoVt } from '@/beneficios/transporte/ficha/papelTermoOpcaoVt'
import { termoDaFicha } from '@/beneficios/transporte/ficha/termoDaFicha'
import { useReguaSindical } from '@/beneficios/useReguaSindical'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { hoje } from '@/data/calendario/fuso'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { montarPapel } from '@/data/papel/documentoLayout'
import { useToast } from '@/data/ui/avisos/toasts'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { empresaNoDia } from '../contrato/empresaDeOrigem'
import { JanelaMedidaDisciplinar } from '../disciplina/JanelaMedidaDisciplinar'
import { fichaDeRegistro } from './fichaDeRegistro'
import { lotacaoOuUltima } from './lotacaoOuUltima'
import type { FichaAberta } from './tipos'

interface Props {
  ficha: FichaAberta
  /** O papel mostra o que está guardado. */
  alterada: boolean
}

/** Os papéis que esta ficha dá; nada, enquanto não há o que imprimir. */
export function MenuDeImpressao({ ficha, alterada }: Props) {
  const { guardada, empresas, postos, parametros, pode } = ficha
  const { ator } = useAuth()
  const identidade = useIdentidadeVisual()
  const notify = useToast()
  const baseLegal = useFonteDaBase()
  // The hook runs for everyone, but those who cannot read everything give it an empty object
  // instead of the parameters.
  const { regua } = useReguaSindical(pode.lerTudo ? parametros : {})
  const [medida, setMedida] = useState(false)
  if (!guardada) return null

  function mostrar(montar: () => string, oQue: string) {
    // Aberta ainda no clique: depois de uma espera, o navegador a bloquearia.
    const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
    // `montar` runs inside the try on purpose: a failure while assembling the paper is then
    // reported like one while opening it.
    try {
      // A returned text is a problem to tell the user; a falsy result means there is nothing to
      // report.
      const problema = abrirPapel(montar(), oQue, janela)
      if (problema) notify(problema, 'error')
    } catch (erro) {
      // The tab was opened blank before the paper existed, so a failure would leave it empty on
      // the screen. It is null when printing happens in the app's own screen or the browser
      // refused the tab.
      janela?.close()
      notify(mensagemDeErro(erro, `montar ${oQue}`), 'error')
    }
  }

  // The post is looked up by id first; if it is no longer in the list, the name kept in the
  // assignment is used, and with neither the paper gets no post. The company is the one
  // `empresaNoDia` gives for today.
  const imprimirFicha = (comSalario: boolean) =>
    mostrar(() => {
      const lotacao = lotacaoOuUltima(ficha)
      const papel = fichaDeRegistro({
        ficha: guardada!,
        lotacao,
        posto:
          postos.find(({ id }) => id === lotacao?.postoId) ??
          (lotacao?.postoNome ? { nome: lotacao.postoNome } : undefined),
        comSalario,
        empresa: empresas.find(({ id }) => id === empresaNoDia(guardada!, hoje())),
        identidade,
        emitidaPor: ator?.nome ?? '',
        agora: new Date(),
      })
      return montarPapel(papel)
    }, 'a ficha de registro')

  // When there are unsaved edits, this replaces the usual description of the paper items through
  // `??`, so 'Com o salário' gives way to the warning.
  const comoEsta = alterada ? 'Sai como está salva' : undefined
  const itens: AcaoDoMenu[] = [
    ...(pode.lerTudo
      ? [
          {
            id: 'rh',
            rotulo: 'Ficha de registro — via do RH',
            descricao: comoEsta ?? 'Com o salário',
            aoClicar: () => imprimirFicha(true),
          },
        ]
      : []),
    {
      id: 'operacao',
      rotulo: 'Ficha de registro — via da operação',
      descricao: comoEsta ?? 'Sem o salário',
      // This copy is open to those without `lerTudo`, so the false that keeps the salary out must
      // stay.
      aoClicar: () => imprimirFicha(false),
    },
    ...(pode.lerTudo
      ? [
          {
            id: 'opcao-vt',
            rotulo: 'Termo de opção de vale-transporte',
            descricao: comoEsta,
            aoClicar: () =>
              mostrar(
                () => papelTermoOpcaoVt(termoDaFicha(ficha, guardada!, identidade, baseLegal, regua)),
                'o termo de opção',
              ),
          },
          { id: 'medida', rotulo: 'Medida disciplinar…', aoClicar: () => setMedida(true) },
        ]
      : []),
  ]
  return (
    <>
      <MenuDeAcoes rotulo="Imprimir" icone={<Printer aria-hidden size={16} />} itens={itens} />
      {medida && <JanelaMedidaDisciplinar ficha={ficha} guardada={guardada} aoFechar={() => setMedida(false)} />}
    </>
  )
}
