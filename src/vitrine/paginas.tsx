/*
 * Lays out the page building blocks together: a title with actions, a closed card of values, a
 * loading skeleton, two kinds of empty message and the time clock shell. It is purely static, with
 * no state and no data source, and its buttons have no click handlers, so it shows appearance and
 * not behaviour. The figures are ready-made text, and nothing here calculates or formats them.
 */
import { CalendarPlus, Users } from 'lucide-react'
import { Selo } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { CascoDoPonto, Painel, SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Valores } from '@/data/ui/pagina/Valores'
import { MensagemVazia, Vazio } from '@/data/ui/pagina/Vazio'

/**
 * Each row of Valores is a pair of label and text, and only the amount to pay carries a third
 * element, true, that sets it apart. One label and one value are deliberately long enough to put
 * the narrow column to the test. The skeleton stands for data still loading, while MensagemVazia
 * and Vazio stand for data that loaded with nothing in it; the second adds an icon, a hint and an
 * action.
 */
export const SecaoDePaginas = () => (
  <div className="flex flex-col gap-4">
    <SecaoDaPagina>
      <TituloDaPagina
        titulo="Escalas de março"
        subtitulo="214 pessoas em 38 postos. O que mudar aqui aparece no aplicativo na hora."
        acoes={
          <>
            <Botao variante="secundario">Imprimir</Botao>
            <Botao icone={<CalendarPlus aria-hidden size={16} />}>Nova escala</Botao>
          </>
        }
      />
    </SecaoDaPagina>
    <div className="grid items-start gap-4 lg:grid-cols-3">
      <Cartao>
        <CabecalhoDoCartao apoio="Do dia 1 ao dia 29" acoes={<Selo tom="ok">Fechado</Selo>}>
          Ponto de fevereiro
        </CabecalhoDoCartao>
        <Valores
          linhas={[
            ['Horas trabalhadas', '37.664:20'],
            ['Horas extras', '412:05'],
            ['Faltas sem justificativa, depois das que o posto já abonou', '9'],
            ['Conferido por', 'administrativo.financeiro@empresadeexemplo.com.br'],
            ['A pagar', 'R$ 1.204.380,55', true],
          ]}
        />
      </Cartao>
      <Cartao>
        <CabecalhoDoCartao>Lendo os dados</CabecalhoDoCartao>
        <Esqueleto linhas={4} altura="h-5" />
      </Cartao>
      <Painel>
        <MensagemVazia message="Nenhuma ocorrência hoje." />
      </Painel>
    </div>
    <CascoDoPonto
      descricao="Batidas de hoje, da mais nova para a mais antiga."
      acoes={<Botao variante="secundario">Registrar batida</Botao>}
    >
      <Painel>
        <Vazio
          icone={<Users />}
          titulo="Ninguém bateu o ponto ainda"
          dica="As batidas aparecem aqui assim que o primeiro relógio ou celular registrar uma."
          acao={<Botao variante="secundario">Conferir os relógios</Botao>}
        />
      </Painel>
    </CascoDoPonto>
  </div>
)
