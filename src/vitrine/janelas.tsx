/*
 * Demonstrates two ways of opening something over the page. The modal window and the drawer stay
 * in the tree and follow boolean state, which their aoFechar callbacks set back to false. The
 * confirmation and the text question are instead awaited as promises, and their answer decides
 * whether a notice appears. Nothing is saved: the outcome is a closed window or a notice.
 */
import { useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'

export function SecaoDeJanelas() {
  const notify = useToast()
  // Window and drawer have separate flags because both can be open together: the window's footer
  // button opens the drawer without closing the window.
  const [janela, setJanela] = useState(false)
  const [gaveta, setGaveta] = useState(false)
  // Lives here rather than in the form, so the shift chosen in the window is also the one shown in
  // the drawer.
  const [turno, setTurno] = useState('12x36')

  // Called both from the page and from the drawer's footer, so the question may be asked while the
  // drawer is open.
  async function desligar() {
    const confirmou = await pedirConfirmacao({
      titulo: 'Desligar João Batista Pereira?',
      tom: 'perigo',
      mensagem:
        'Ao confirmar, o sistema:\n• tira a pessoa das escalas a partir de amanhã\n• calcula as verbas da rescisão\n\nO cadastro continua guardado para consulta.',
      detalhes: [
        { rotulo: 'Último dia', valor: '29/02/2024' },
        { rotulo: 'Motivo', valor: 'Pedido da pessoa' },
        { rotulo: 'Saldo de férias', valor: 'R$ 2.418,37' },
      ],
      aviso: 'Depois de enviada ao eSocial, a saída só é desfeita por retificação.',
      confirmar: 'Desligar',
    })
    // Execution waits here until the question is answered; a falsy answer ends the function with
    // no notice.
    if (confirmou) notify('João Batista Pereira foi desligado.')
  }

  // Asks for a reason of 10 to 300 characters, limits that are handed to the question rather than
  // checked again here.
  async function recusar() {
    const motivo = await pedirTexto({
      titulo: 'Recusar o atestado',
      mensagem: 'A pessoa recebe o motivo no aplicativo.',
      rotulo: 'Motivo da recusa',
      placeholder: 'Ex.: a foto não mostra o carimbo do médico',
      minimo: 10,
      maximo: 300,
      confirmar: 'Recusar',
    })
    // Compares with null instead of testing truthiness, so only null counts as giving up. The
    // spaces at the ends are cut just for the notice.
    if (motivo !== null) notify(`Atestado recusado: ${motivo.trim()}`)
  }

  // One element placed in both the window and the drawer. Its shift is controlled by turno and so
  // shared, while the name only receives a defaultValue, and what is typed there never reaches
  // this component's state.
  const campos = (
    <div className="flex flex-col gap-4">
      <CampoForm label="Nome do posto" required>
        <CampoTexto defaultValue="Condomínio Jardim das Acácias — portaria 2" />
      </CampoForm>
      <CampoForm label="Turno">
        <Selecao value={turno} opcoes={{ '12x36': '12 x 36', '5x2': '5 x 2', '6x1': '6 x 1' }} aoEscolher={setTurno} />
      </CampoForm>
    </div>
  )

  // The window's main action only closes it; the field values are not read.
  return (
    <Cartao className="flex flex-wrap gap-2">
      <Botao onClick={() => setJanela(true)}>Abrir janela</Botao>
      <Botao variante="secundario" onClick={() => setGaveta(true)}>
        Abrir gaveta
      </Botao>
      <Botao variante="secundario" onClick={desligar}>
        Pedir confirmação
      </Botao>
      <Botao variante="secundario" onClick={recusar}>
        Pedir um texto
      </Botao>
      <Janela
        open={janela}
        aoFechar={() => setJanela(false)}
        subtitulo="Posto"
        title="Condomínio Jardim das Acácias"
        footer={
          <Botao variante="fantasma" onClick={() => setGaveta(true)}>
            Ver o histórico
          </Botao>
        }
        principal={{ rotulo: 'Salvar', aoClicar: () => setJanela(false) }}
      >
        <BlocoDaJanela titulo="Dados do posto" apoio="Aparecem na escala e no aplicativo de quem trabalha nele.">
          {campos}
        </BlocoDaJanela>
        <BlocoDaJanela titulo="Cobertura">
          <p className="text-slate-700">Duas pessoas por turno, todos os dias, com rendição às 7h e às 19h.</p>
        </BlocoDaJanela>
      </Janela>
      <Gaveta
        aberto={gaveta}
        aoFechar={() => setGaveta(false)}
        titulo="Histórico do posto Condomínio Jardim das Acácias — portaria 2"
        subtitulo="12 mudanças desde 03/01/2024"
        rodape={
          <Botao variante="secundario" onClick={desligar}>
            Desligar alguém
          </Botao>
        }
      >
        {campos}
      </Gaveta>
    </Cartao>
  )
}
