/*
 * Shows one person's month in a window, with its totals, days, answered copies and a button to
 * print. The shifts are read here and handed to comTurnos, and the figures, the day table and the
 * printed sheet all come from that one result, so they agree with each other. Choosing a day
 * stores it in dia, which opens the correction window on top; closing that window sets it back to
 * null.
 */
import { Printer } from 'lucide-react'
import { useState } from 'react'
import type { Funcionario } from '@/cadastro/tipos'
import { CopiasRespondidas } from '@/comunicacao/publicados/CopiasRespondidas'
import {
  type CopiaRespondida,
  oRespondidoOuODeAgora,
  papelRespondido,
  useDocumentosRespondidos,
} from '@/comunicacao/publicados/useCopiasRespondidas'
import { useImpressaoDepoisDeLer } from '@/comunicacao/publicados/useImpressaoDepoisDeLer'
import type { Dia } from '@/data/calendario/dias'
import { duracaoEmHoras, mesBr } from '@/data/calendario/textos'
import { estadoDasLeituras, oQueFaltaLer } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { marcaComIdentidade } from '@/data/papel/layouts'
import { comPontos } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { daPessoa } from '@/escalas/batidas/registrosDoPonto'
import { useAuth } from '@/sessao/contexto'
import { DiaDaFrequencia } from '../corrigir/DiaDaFrequencia'
import { AvisoDoDebito } from '../frequencia/AvisoDoDebito'
import { corrigeOPonto } from '../frequencia/acessoDaFrequencia'
import { saldoEmHoras } from '../frequencia/textos'
import { DiasDaPessoa } from './DiasDaPessoa'
import { montarEspelho } from './papel/espelho'
import { type EspelhosDoMes, turnosDoMes } from './useEspelhosDoMes'

interface Props {
  pessoa: Funcionario
  espelhos: EspelhosDoMes
  aoFechar: () => void
}

export function MesDaPessoa({ pessoa, espelhos: { mes, registros, comTurnos }, aoFechar }: Props) {
  const abrirPapelLido = useImpressaoDepoisDeLer()
  const { ator } = useAuth()
  const [dia, setDia] = useState<Dia | null>(null)
  // Reads the shifts of this person and month alone, not those of the whole team.
  const turnos = useCollection('turnos', ...turnosDoMes(pessoa.id, mes))
  const leitura = estadoDasLeituras(turnos)
  const respondidos = useDocumentosRespondidos(pessoa.id)
  // Shared by printing and by the list of answered copies, so both look at the same set: mirrors
  // whose referencia is this month.
  const doMes = ({ tipo, referencia }: CopiaRespondida) => tipo === 'espelho' && referencia === mes
  const { logoDataUrl } = marcaComIdentidade({ empresa: '' })
  // Worked out again as the shifts arrive, so early figures may still change; that is why the
  // print button waits until oQueFaltaLer reports nothing left to read.
  const {
    freq,
    frequencia,
    postoNome,
    tipoJornada,
    diasTrabalhados,
    pessoaDoEspelho: { params },
  } = comTurnos(pessoa, turnos.data)
  // Without this right the children get undefined instead of setDia, which leaves the days
  // read-only.
  const corrige = !!ator && corrigeOPonto(ator)
  // Looked up on each render instead of being stored, so the open correction window follows the
  // latest figures. With dia null nothing matches and the window stays closed.
  const apurado = freq.dias.find(({ data }) => data === dia)

  // Waits for lidos() instead of using the copies on screen, which may not have loaded when the
  // button is clicked. oRespondidoOuODeAgora then gets both the sheet built now and the month's
  // answered copies.
  const imprimir = () =>
    abrirPapelLido(
      async () => oRespondidoOuODeAgora(montarEspelho(params), (await respondidos.lidos()).filter(doMes), logoDataUrl),
      'o espelho',
    )

  // Totals appear only when the month is apuravel; otherwise the reason takes their place. The row
  // for daily-rate hours is left out at zero, and a balance of exactly 0 is toned 'ok'. The
  // correction window is keyed by date, so another day starts with fresh state instead of keeping
  // what was typed for the previous one.
  return (
    <Janela
      open
      size="xl"
      aoFechar={aoFechar}
      title={pessoa.nome}
      subtitulo={comPontos(`Espelho de ${mesBr(mes)}`, postoNome, tipoJornada)}
      footer={
        <Botao icone={<Printer aria-hidden size={16} />} disabled={!!oQueFaltaLer(leitura)} onClick={imprimir}>
          Imprimir espelho
        </Botao>
      }
    >
      <div className="flex flex-col gap-3">
        {leitura.erro && <ErroComTentar mensagem={leitura.erro} />}
        {freq.apuravel ? (
          <Indicadores
            itens={[
              { rotulo: 'Dias trabalhados', valor: diasTrabalhados },
              { rotulo: 'Faltas', valor: freq.faltas, tom: freq.faltas ? 'grave' : undefined },
              { rotulo: 'Trabalhado', valor: duracaoEmHoras(freq.horasTrabalhadasMin) },
              { rotulo: 'Previsto', valor: duracaoEmHoras(freq.cargaEsperadaMin) },
              ...(freq.horasDeDiariaMin
                ? [{ rotulo: 'Pago como diária', valor: duracaoEmHoras(freq.horasDeDiariaMin) }]
                : []),
              { rotulo: 'Saldo', valor: saldoEmHoras(freq.saldoMin), tom: freq.saldoMin < 0 ? 'grave' : 'ok' },
            ]}
          />
        ) : (
          <Aviso>{freq.motivoNaoApuravel}</Aviso>
        )}
        <AvisoDoDebito apuracao={freq} aoCorrigir={corrige ? setDia : undefined} />
        {corrige && <p className="text-sm text-slate-600">Clique num dia para corrigir as batidas dele.</p>}
        <DiasDaPessoa params={params} aoCorrigir={corrige ? setDia : undefined} />
      </div>
      <CopiasRespondidas
        copias={respondidos.copias.filter(doMes)}
        papel={copia => papelRespondido(copia, logoDataUrl)}
      />
      {apurado && (
        <DiaDaFrequencia
          key={apurado.data}
          emCorrecao={{
            pessoa,
            dia: apurado.data,
            batidas: daPessoa(registros.pontos, pessoa.id),
            escala: frequencia.escalaInfo,
          }}
          apurado={apurado}
          frequencia={frequencia}
          ajuste={daPessoa(registros.ajustes, pessoa.id).find(({ data }) => data === dia)}
          aoFechar={() => setDia(null)}
        />
      )}
    </Janela>
  )
}
