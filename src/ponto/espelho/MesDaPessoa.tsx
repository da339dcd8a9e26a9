import { Printer } from 'lucide-react'
import type { Funcionario } from '@/cadastro/tipos'
import { duracaoEmHoras, mesBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { juntarComPonto } from '../conferir/celulas'
import { falhaDasLeituras } from '../conferir/useQuadroDoPonto'
import { explicacaoDoDebito, saldoEmHoras } from '../frequencia/textos'
import { DiasDaPessoa } from './DiasDaPessoa'
import { abrirEspelho } from './papel/espelho'
import { type EspelhosDoMes, turnosDoMes } from './useEspelhosDoMes'

interface Props {
  pessoa: Funcionario
  espelhos: EspelhosDoMes
  aoFechar: () => void
}

export function MesDaPessoa({ pessoa, espelhos: { mes, comTurnos }, aoFechar }: Props) {
  const notificar = useToast()
  const turnos = useCollection('turnos', ...turnosDoMes(pessoa.id, mes))
  const falha = falhaDasLeituras([turnos], 'ler a agenda da pessoa')
  const {
    freq,
    postoNome,
    tipoJornada,
    diasTrabalhados,
    pessoaDoEspelho: { params },
  } = comTurnos(pessoa, turnos.data)
  const debito = explicacaoDoDebito(freq)

  function imprimir() {
    const recado = abrirEspelho(params)
    if (recado) notificar(recado, 'error')
  }

  return (
    <Janela
      open
      size="xl"
      onClose={aoFechar}
      title={pessoa.nome}
      subtitulo={juntarComPonto(`Espelho de ${mesBr(mes)}`, postoNome, tipoJornada)}
      footer={
        <Botao icone={<Printer aria-hidden size={16} />} disabled={turnos.loading || !!falha} onClick={imprimir}>
          Imprimir espelho
        </Botao>
      }
    >
      <div className="flex flex-col gap-3">
        {falha && <ErroComTentar mensagem={falha} />}
        {freq.apuravel ? (
          <Indicadores
            itens={[
              { rotulo: 'Dias trabalhados', valor: diasTrabalhados },
              { rotulo: 'Faltas', valor: freq.faltas, tom: freq.faltas ? 'grave' : undefined },
              { rotulo: 'Trabalhado', valor: duracaoEmHoras(freq.horasTrabalhadasMin) },
              { rotulo: 'Previsto', valor: duracaoEmHoras(freq.cargaEsperadaMin) },
              { rotulo: 'Saldo', valor: saldoEmHoras(freq.saldoMin), tom: freq.saldoMin < 0 ? 'grave' : 'ok' },
            ]}
          />
        ) : (
          <Aviso>{freq.motivoNaoApuravel}</Aviso>
        )}
        {debito && <Aviso>{debito}</Aviso>}
        <DiasDaPessoa params={params} />
      </div>
    </Janela>
  )
}
