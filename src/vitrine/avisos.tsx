/*
 * Shows the ways of telling the user something: fixed notices, collapsible alerts, an error with a
 * retry button and toasts. The notices are constant sample text and the component holds no state;
 * its only behaviour is calling notify from three buttons.
 */
import { AlertaRecolhivel } from '@/data/ui/avisos/AlertaRecolhivel'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'

/**
 * The list receives five notices with aVista at 3, so there are more notices than that number and
 * the overflow case can be seen. One notice omits gravidade and one alert omits tom, which shows
 * the default look of each. The last alert has neither summary nor children, the smallest form
 * used here.
 */
export function SecaoDeAvisos() {
  // Called with text alone for the retry and success buttons. The failure button passes null with
  // the kind 'error', so the wording in that case is up to the toast code and not to this section.
  // Retrying makes no request: it only announces that the connection is back.
  const notify = useToast()
  return (
    <div className="grid items-start gap-4 lg:grid-cols-2">
      <ListaDeAvisos aVista={3}>
        <Aviso gravidade="impede" acoes={<Botao variante="escritorio">Abrir a escala</Botao>}>
          O posto <strong>Shopping Tijuca</strong> está sem ninguém das 22h às 6h de sábado.
        </Aviso>
        <Aviso>A convenção de 2024 ainda não foi conferida; o piso usado é o de 2023.</Aviso>
        <Aviso gravidade="certo">Todos os 214 pontos de fevereiro fecharam sem pendência.</Aviso>
        <Aviso gravidade="info">As horas noturnas são pagas com a hora reduzida de 52 min 30 s.</Aviso>
        <Aviso gravidade="info">O adiantamento sai no dia 20 ou no dia útil anterior.</Aviso>
      </ListaDeAvisos>
      <div className="flex flex-col gap-3">
        <AlertaRecolhivel
          tom="grave"
          titulo="3 pessoas com a CNV vencida estão escaladas"
          resumo="Elas não podem assumir posto armado até renovar."
          acoes={<Botao variante="escritorio">Ver as pessoas</Botao>}
        >
          <ul className="list-disc pl-5 text-slate-700">
            <li>João Batista Pereira, vencida em 02/02/2024</li>
            <li>Antônia Ferreira, vencida em 11/02/2024</li>
            <li>Édson Lima, vencida em 15/02/2024</li>
          </ul>
        </AlertaRecolhivel>
        <AlertaRecolhivel titulo="12 férias vencem até junho" resumo="A primeira é a de Zuleica Prado, em 04/04.">
          Programe antes de 04/04 para não pagar em dobro.
        </AlertaRecolhivel>
        <AlertaRecolhivel tom="impede" titulo="A folha de janeiro ainda está aberta" />
        <ErroComTentar
          mensagem="Sem conexão com o servidor agora. O que você digitou não se perdeu — tente de novo em instantes."
          aoTentar={() => notify('Conexão de volta.')}
        />
        <div className="flex flex-wrap gap-2">
          <Botao variante="secundario" onClick={() => notify('Ponto de 214 pessoas fechado.')}>
            Mostrar sucesso
          </Botao>
          <Botao variante="secundario" onClick={() => notify(null, 'error')}>
            Mostrar falha
          </Botao>
        </div>
      </div>
    </div>
  )
}
